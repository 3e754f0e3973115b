import { afterEach, beforeEach, describe, expect, test, vi } from 'vitest';
import { deviceId } from './deviceId.ts';
import { deviceStateFrom, startPresenceReporter, stopPresenceReporter } from './presence.ts';

test.each([
  ['idle', false, 0, 'away'],
  ['locked', false, 0, 'away'],
  ['active', true, 9_999_999, 'active'],
  ['unknown', true, 0, 'away'],
  [undefined, false, 600_000, 'away'],
  [undefined, false, 599_999, 'active'],
] as const)('host says %s, page hidden %s, %i ms since input: %s', (hostSays, isHidden, ms, state) => {
  expect(deviceStateFrom(hostSays, isHidden, ms)).toBe(state);
});

const frameOf = (state: string) => ({ action: 'presence', data: { state } });

describe('without a host', () => {
  const sent = vi.fn<(frame: unknown) => boolean>(() => true);

  beforeEach(() => {
    vi.useFakeTimers();
    window.dispatchEvent(new Event('keydown'));
    startPresenceReporter(sent);
  });
  afterEach(() => {
    stopPresenceReporter();
    vi.useRealTimers();
  });

  test('ten quiet minutes mean away, and the first key means active at once', async () => {
    await vi.advanceTimersByTimeAsync(640_000);
    expect(sent.mock.calls).toEqual([[frameOf('away')]]);
    window.dispatchEvent(new Event('keydown'));
    await vi.advanceTimersByTimeAsync(0);
    expect(sent).toHaveBeenLastCalledWith(frameOf('active'));

    stopPresenceReporter();
    await vi.advanceTimersByTimeAsync(1_200_000);
    expect(sent).toHaveBeenCalledTimes(2);
    expect(vi.getTimerCount()).toBe(0);
  });
});

const denied = () => {
  throw new DOMException('denied', 'SecurityError');
};

test('a device keeps its id, unless the id is none or nothing can be stored', () => {
  localStorage.setItem('morvela.deviceId', 'short12');
  const created = deviceId();
  expect(created).toMatch(/^[\da-f-]{36}$/);
  expect(deviceId()).toBe(created);
  localStorage.setItem('morvela.deviceId', 'laptop.of.asha');
  expect(deviceId()).not.toBe('laptop.of.asha');
  expect(deviceId(denied)).not.toBe(deviceId(denied));
});
