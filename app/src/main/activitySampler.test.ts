// @vitest-environment node
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { startHost } from './testing/startHost.ts';

const START = '2027-03-04T09:15:00.000Z';
beforeEach(() =>
  vi.useFakeTimers({ now: new Date(START), toFake: ['Date', 'setInterval', 'clearInterval'] }),
);
afterEach(() => vi.useRealTimers());

const startSampler = async () => {
  const { desktop } = await startHost();
  return {
    setIdle: (seconds: number) => (desktop.answers['powerMonitor.getSystemIdleTime'] = seconds),
    ask: (channel: string, ...args: unknown[]) => desktop.ask('morvela://app/index.html', channel, ...args),
    desktop,
  };
};

test('only the time beyond the threshold counts as idle', async () => {
  const { ask, setIdle } = await startSampler();
  const timersBefore = vi.getTimerCount();
  setIdle(0);
  expect(await ask('activity:collect')).toBeNull();
  await ask('activity:start', 300);
  expect(await ask('activity:collect')).toBeNull();

  vi.advanceTimersByTime(60_000);
  setIdle(310);
  vi.advanceTimersByTime(15_000);
  expect(await ask('activity:collect')).toEqual({
    windowStartedAt: START,
    windowEndedAt: '2027-03-04T09:16:15.000Z',
    activeSeconds: 65,
    idleSeconds: 10,
  });
  vi.advanceTimersByTime(400);
  expect(await ask('activity:collect')).toBeNull();

  vi.setSystemTime('2027-03-04T09:10:00.000Z');
  expect(await ask('activity:collect')).toBeNull();
  vi.advanceTimersByTime(15_000);
  await ask('activity:stop');
  expect(await ask('activity:collect')).toBeNull();
  expect(vi.getTimerCount()).toBe(timersBefore);
});

test.each([
  { asked: 45, used: 60 },
  { asked: 0, used: 300 },
  { asked: 'soon', used: 300 },
  { asked: -10, used: 60 },
  { asked: 599.6, used: 600 },
])('a threshold of $asked becomes $used', async ({ asked, used }) => {
  const { ask, setIdle } = await startSampler();
  await ask('activity:start', 900);
  await ask('activity:start', asked);
  setIdle(used + 5);
  vi.advanceTimersByTime(15_000);
  expect(await ask('activity:collect')).toMatchObject({ activeSeconds: 10, idleSeconds: 5 });
});

test('the idle state is asked for one minute to one hour', async () => {
  const { ask, desktop } = await startSampler();
  desktop.answers['powerMonitor.getSystemIdleState'] = 'locked';
  for (const seconds of [30, 7200, 600.4, Infinity, undefined]) {
    expect(await ask('activity:idle-state', seconds)).toBe('locked');
  }
  expect(desktop.argsOf('powerMonitor.getSystemIdleState').flat()).toEqual([60, 3600, 600, 60, 60]);
});
