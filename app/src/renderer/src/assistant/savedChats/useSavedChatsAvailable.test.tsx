import { fakeBackend, refuse } from '../../testing/fakeBackend.ts';
import { act, cleanup, renderHook } from '@testing-library/react';
import type { ReactNode } from 'react';
import { Provider } from 'react-redux';
import { expect, test } from 'vitest';
import { store } from '../../store/store.ts';
import { followFrames, wait } from '../../testing/frames.ts';
import { useSavedChatsAvailable } from './useSavedChatsAvailable.ts';

followFrames();

const WithStore = ({ children }: { children: ReactNode }) => <Provider store={store}>{children}</Provider>;
const pass = async (ms: number) =>
  act(async () => {
    await wait(ms);
  });
const LIST = 'GET /agentic/chat/list';
const list = () => new Response('{"chats":[]}');

test('chats can be saved while the backend lists them, and again once it comes back', async () => {
  const sent = fakeBackend({ [LIST]: list });
  const { result, rerender } = renderHook(useSavedChatsAvailable, {
    wrapper: WithStore,
    initialProps: false,
  });
  await pass(100);
  expect(sent).toEqual([]);

  rerender(true);
  await pass(100);
  expect(result.current.available).toBe(true);

  fakeBackend({ [LIST]: refuse(503) });
  act(() => result.current.recheck());
  await pass(100);
  expect(result.current.available).toBe(false);

  fakeBackend({ [LIST]: list });
  await pass(30_000);
  expect(result.current.available).toBe(true);

  rerender(false);
  expect(result.current.available).toBe(false);
  cleanup();
});
