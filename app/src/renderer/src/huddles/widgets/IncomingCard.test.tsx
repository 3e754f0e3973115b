import { fakeBackend } from '../../testing/fakeBackend.ts';
import { act, cleanup, render, screen } from '@testing-library/react';
import { Provider } from 'react-redux';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { store } from '../../store/store.ts';
import { huddle } from '../../testing/huddle.ts';
import { huddleStore } from '../huddleStore.ts';
import { IncomingHuddleCall } from '../IncomingHuddleCall.tsx';
import { startRinging, stopRinging } from '../ringTone.ts';

vi.mock('../ringTone.ts', () => ({
  startRinging: vi.fn<() => void>(),
  stopRinging: vi.fn<() => void>(),
}));

beforeEach(() => void vi.useFakeTimers());
afterEach(() => {
  cleanup();
  huddleStore.reset();
  vi.useRealTimers();
});

/** For less than a minute. */
const ring = async (id: string) => {
  act(() => huddleStore.setIncoming(huddle({ id })));
  await vi.dynamicImportSettled();
  await act(() => vi.advanceTimersByTimeAsync(50_000));
};

test('each call rings for a minute of its own, and then gives up', async () => {
  const sent = fakeBackend({ 'GET /chat/threads': [], 'POST /huddles/h2/ring-out': null });
  render(
    <Provider store={store}>
      <IncomingHuddleCall />
    </Provider>,
  );
  await ring('h1');
  expect(screen.getByRole('alertdialog', { name: 'Incoming huddle' })).toBeDefined();
  await ring('h2');
  expect(vi.mocked(startRinging)).toHaveBeenCalledTimes(2);
  expect(screen.queryByRole('alertdialog')).not.toBeNull();
  await act(() => vi.advanceTimersByTimeAsync(10_000));
  expect(screen.queryByRole('alertdialog')).toBeNull();
  expect(vi.mocked(stopRinging)).toHaveBeenCalledTimes(2);
  expect(sent.map(({ name }) => name).filter(name => name.startsWith('POST'))).toEqual([
    'POST /huddles/h2/ring-out',
  ]);
});
