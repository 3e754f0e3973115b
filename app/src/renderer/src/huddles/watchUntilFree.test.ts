import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { stopFreeWatches, watchUntilFree } from './watchUntilFree.ts';

const MINUTE = 60_000;

beforeEach(() => vi.useFakeTimers());
afterEach(() => vi.useRealTimers());

const readerOf = (status: () => string | undefined) =>
  vi.fn<(userId: string) => Promise<string | undefined>>(async () => status());
const onFree = vi.fn<() => void>();
beforeEach(() => onFree.mockClear());

test('tells once that the colleague is free', async () => {
  let status: string | undefined = 'in_huddle';
  watchUntilFree(
    'asha',
    readerOf(() => status),
    onFree,
  );
  await vi.advanceTimersByTimeAsync(5 * MINUTE);
  status = undefined;
  await vi.advanceTimersByTimeAsync(MINUTE);
  expect(onFree).not.toHaveBeenCalled();
  status = 'online';
  await vi.advanceTimersByTimeAsync(MINUTE);
  expect(onFree).toHaveBeenCalledOnce();
  expect(vi.getTimerCount()).toBe(0);
});

test('gives up after half an hour', async () => {
  const read = readerOf(() => 'in_huddle');
  watchUntilFree('asha', read, onFree);
  await vi.advanceTimersByTimeAsync(31 * MINUTE);
  expect(read).toHaveBeenCalledTimes(89);
  expect(vi.getTimerCount()).toBe(0);
});

test('a new watch takes the place of the old one, and a sign-out ends them all', async () => {
  const first = readerOf(() => 'online');
  const second = readerOf(() => 'in_huddle');
  watchUntilFree('asha', first, onFree);
  watchUntilFree('asha', second, onFree);
  await vi.advanceTimersByTimeAsync(MINUTE);
  expect(first).not.toHaveBeenCalled();
  stopFreeWatches();
  await vi.advanceTimersByTimeAsync(31 * MINUTE);
  expect(second).toHaveBeenCalledTimes(3);
  expect(onFree).not.toHaveBeenCalled();
});
