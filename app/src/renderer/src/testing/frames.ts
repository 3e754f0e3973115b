import type { RealtimeFrame } from '@morvela/contract/realtime';
import { afterEach, beforeEach, vi } from 'vitest';
import { baseApi } from '../requests/baseApi.ts';
import { store } from '../store/store.ts';
import { handleFrame } from '../realtime/frames.ts';
import { credentialsReceived } from '../session/authSlice.ts';
import { type SentRequest } from './fakeBackend.ts';
import { authUser } from './people.ts';

/** Time stands still until a test lets it pass. "me" is signed in to "firm-1", and every test begins afresh. */
export const followFrames = () => {
  beforeEach(() => {
    vi.useFakeTimers();
    store.dispatch(credentialsReceived({ accessToken: 'access', user: authUser('me') }));
  });
  afterEach(async () => {
    // Nothing that still waits reaches the next test.
    await wait(60_000);
    store.dispatch(baseApi.util.resetApiState());
    vi.useRealTimers();
  });
};

/** The code that a first frame needs is fetched then. */
export const receive = async (frame: RealtimeFrame) => {
  handleFrame(JSON.stringify(frame));
  await vi.dynamicImportSettled();
};

export const wait = async (ms = 0) => vi.advanceTimersByTimeAsync(ms);

/** The requests since the last look, by name. */
export const askedSince = (sent: SentRequest[]) =>
  sent
    .splice(0)
    .map(({ name, params }) => [name, params.get('category')].filter(Boolean).join(' '))
    .toSorted();
