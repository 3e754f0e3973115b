import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { createAutoEndWatcher } from './autoEnd.ts';

beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

const alone = { status: 'connected', remoteCount: 0 } as const;
const together = { status: 'connected', remoteCount: 1 } as const;

const watcher = () => {
  const onEnd = vi.fn<(reason: string) => void>();
  return { ...createAutoEndWatcher(onEnd), onEnd };
};

test('nobody answers: the call ends after a minute, however often its state is told', () => {
  const { update, onEnd } = watcher();
  update(alone);
  vi.advanceTimersByTime(59_000);
  update(alone);
  vi.advanceTimersByTime(1000);
  expect(onEnd.mock.calls).toEqual([['no_answer']]);
});

test('whoever is left alone waits for five minutes, which begin anew after a lost line', () => {
  const { update, markAnswered, onEnd } = watcher();
  update(alone);
  markAnswered();
  vi.advanceTimersByTime(299_000);
  update(together);
  vi.advanceTimersByTime(600_000);
  update(alone);
  vi.advanceTimersByTime(200_000);
  update({ status: 'reconnecting', remoteCount: 0 });
  update(alone);
  vi.advanceTimersByTime(299_000);
  expect(onEnd).not.toHaveBeenCalled();
  vi.advanceTimersByTime(1000);
  expect(onEnd.mock.calls).toEqual([['alone']]);
});
