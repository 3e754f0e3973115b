import { fakeBackend, refuse } from '../testing/fakeBackend.ts';
import { act, cleanup, render, screen } from '@testing-library/react';
import userEvent from '@testing-library/user-event';
import { Provider } from 'react-redux';
import { afterEach, beforeAll, expect, test, vi } from 'vitest';
import { loadToastSurface } from '../notices/toasts.ts';
import { baseApi } from '../requests/baseApi.ts';
import { credentialsReceived } from '../session/authSlice.ts';
import { store } from '../store/store.ts';
import { huddle } from '../testing/huddle.ts';
import { authUser } from '../testing/people.ts';
import { HuddleButton } from './HuddleButton.tsx';
import { huddleStore } from './huddleStore.ts';

beforeAll(loadToastSurface);
afterEach(async () => {
  const { message } = await loadToastSurface();
  act(() => message.destroy());
  cleanup();
  localStorage.clear();
  act(() => huddleStore.reset());
  store.dispatch(baseApi.util.resetApiState());
});

const show = (huddleRecordingMode: string, answers: Record<string, unknown> = {}, isPeerInactive = false) => {
  const user = authUser('me', { role: { permissions: ['inbox:huddle:use'] } });
  store.dispatch(credentialsReceived({ accessToken: 'access', user }));
  const asha = { id: 'asha', name: 'Asha', type: 'staff' };
  const sent = fakeBackend({
    'GET /huddles/settings': { huddlesEnabled: true, huddleRecordingMode },
    'GET /huddles/thread/t1': null,
    'GET /chat/threads': [{ id: 't1', otherParticipant: asha }],
    'GET /huddles/recording-availability': { isAvailable: true },
    'POST /huddles': refuse(409, 'Asha is in another huddle', 'CALLEE_BUSY'),
    ...answers,
  });
  render(
    <Provider store={store}>
      <HuddleButton threadId="t1" isPeerInactive={isPeerInactive} />
    </Provider>,
  );
  return sent;
};

const press = async (name: RegExp) => userEvent.click(await screen.findByRole('button', { name }));

test.each([
  ['OFF', { acknowledgeRecording: false }],
  ['ALWAYS', { acknowledgeRecording: true }],
  ['OPTIONAL', { record: true, acknowledgeRecording: true }],
])('with recording %s, a call says what its caller agrees to', async (mode, wish) => {
  const sent = show(mode);
  if (mode === 'OPTIONAL')
    await userEvent.click(await screen.findByRole('switch', { name: 'Record this call' }));
  await press(/^Start huddle/);
  await vi.waitFor(() =>
    expect(sent.find(({ name }) => name === 'POST /huddles')?.body).toEqual({ threadId: 't1', ...wish }),
  );
  await screen.findByText('Asha is in another huddle. Send a message or try again later.');
});

test('a call that is over by now can be started anew', async () => {
  show('OFF', {
    'GET /huddles/thread/t1': huddle(),
    'POST /huddles/h1/join': refuse(409, 'This huddle has ended.'),
  });
  await press(/^Join huddle/);
  await screen.findByText('This huddle has ended.');
  expect(await screen.findByRole('button', { name: 'Start huddle' })).toBeDefined();
});

test('the button says why it is off', async () => {
  show('OFF');
  await screen.findByRole('button', { name: 'Start huddle' });
  act(() => huddleStore.setCall({ status: 'connected', huddleId: 'h2', threadId: 't2' }));
  const button = screen.getByRole<HTMLButtonElement>('button', { name: "You're in a huddle" });
  expect(button.disabled).toBe(true);
  expect(document.getElementById(button.getAttribute('aria-describedby') ?? '')?.textContent).toBe(
    "You're in a huddle with A teammate. End it to start a new one.",
  );
  cleanup();
  show('OFF', {}, true);
  await vi.waitFor(() => expect(screen.getByText(/^This user is deactivated/)).toBeDefined());
});
