import { fakeBackend, refuse, type SentRequest } from '../../testing/fakeBackend.ts';
import { identityAnswers, person } from '../../testing/people.ts';
import { act, cleanup, render, screen, waitFor } from '@testing-library/react';
import userEvent from '@testing-library/user-event';
import { Provider } from 'react-redux';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { store } from '../../store/store.ts';
import '../../locales/catalogue.ts';
import { unauthenticated } from '../authSlice.ts';
import { getFirebaseAuth, signOutFirebase } from '../identityProvider.ts';
import { LoginPage } from './LoginPage.tsx';

// Some failures raise a toast besides; the control kit for it would take longer than all these tests.
vi.mock('../../notices/floatingMessages.ts', () => ({ message: { open: () => {} } }));

const ACCOUNTS = '/identitytoolkit.googleapis.com/v1/accounts';
const answers = { ...identityAnswers(), 'POST /auth/login': person('asha') };

const host = {
  saveToken: vi.fn<() => Promise<void>>(),
  googleSignIn: vi.fn<() => Promise<unknown>>(),
  cancelGoogleSignIn: vi.fn<() => Promise<void>>(),
};

beforeEach(() => {
  host.saveToken.mockResolvedValue();
  window.api = { auth: host as never };
  store.dispatch(unauthenticated());
  render(
    <Provider store={store}>
      <LoginPage />
    </Provider>,
  );
});

afterEach(async () => {
  await act(signOutFirebase);
  cleanup();
  vi.resetAllMocks();
});

const email = () => screen.getByLabelText<HTMLInputElement>('Email');
const password = () => screen.getByLabelText<HTMLInputElement>('Password');
const press = (name: string) => userEvent.click(screen.getByRole('button', { name }));

const signIn = async () => {
  await userEvent.type(email(), 'Asha@Example.com');
  await userEvent.type(password(), ' s {Enter}');
};

test('the page is ready for typing, and Enter signs in', async () => {
  const sent = fakeBackend(answers);
  await waitFor(() => expect(document.activeElement === email()).toBe(true));
  await signIn();
  await waitFor(() => expect(store.getState().auth.status).toBe('authenticated'));
  expect(sent[0]?.body).toMatchObject({ email: 'asha@example.com', password: ' s ' });
  expect(host.saveToken).toHaveBeenCalledWith(store.getState().auth.accessToken);
});

test('what is missing is said at its field, and nothing is sent', async () => {
  const sent = fakeBackend(answers);
  await userEvent.type(email(), 'asha{Enter}');
  expect(await screen.findByText('Enter a valid email address.')).toBeTruthy();
  expect(await screen.findByText('Enter your password.')).toBeTruthy();
  expect(sent).toEqual([]);
});

const provider = (message: string) => ({
  [`POST ${ACCOUNTS}:signInWithPassword`]: () =>
    new Response(JSON.stringify({ error: { code: 400, message } }), { status: 400 }),
});
const dropped = () => {
  throw new TypeError('Failed to fetch');
};

test.each([
  { answer: provider('INVALID_LOGIN_CREDENTIALS'), shown: 'Invalid email or password.' },
  { answer: provider('EMAIL_NOT_FOUND'), shown: 'Invalid email or password.' },
  { answer: provider('ADMIN_ONLY_OPERATION'), shown: /^You are not an authorized user of this app/ },
  {
    answer: { 'POST /auth/login': refuse(401, 'User not found in database') },
    shown: /^You are not an authorized user of this app/,
  },
  { answer: provider('CONFIGURATION_NOT_FOUND'), shown: /not set up for each other/ },
  { answer: provider('USER_DISABLED'), shown: /^This account is disabled/ },
  { answer: provider('TOO_MANY_ATTEMPTS_TRY_LATER'), shown: /^Too many login attempts/ },
  { answer: provider('SOMETHING_NEW'), shown: /^Unable to sign in right now/ },
  { answer: { [`POST ${ACCOUNTS}:signInWithPassword`]: dropped }, shown: /^Network error while contacting/ },
  { answer: { 'POST /auth/login': refuse(403, 'Your firm is closed') }, shown: 'Your firm is closed' },
  { answer: { 'POST /auth/login': refuse(403) }, shown: 'Morvela API rejected this login.' },
  { answer: { 'POST /auth/login': dropped }, shown: /^Unable to sign in right now/ },
  {
    answer: { 'POST /auth/login': new Response('<h1>Bad gateway</h1>', { status: 502 }) },
    shown: /^Unable to sign in right now/,
  },
])('a failed sign-in says "$shown" and keeps what was typed', async ({ answer, shown }) => {
  fakeBackend({ ...answers, ...answer });
  await signIn();
  expect((await screen.findByRole('alert')).textContent).toMatch(shown);
  expect([email().value, password().value]).toEqual(['Asha@Example.com', ' s ']);
  expect(store.getState().auth.status).toBe('unauthenticated');
});

test('a person without an active firm is signed out again', async () => {
  fakeBackend({ ...answers, 'POST /auth/login': { ...person('asha'), roles: [] } });
  await signIn();
  expect((await screen.findByRole('alert')).textContent).toMatch('not linked to an active firm');
  expect(getFirebaseAuth().currentUser).toBeNull();
  expect(host.saveToken).not.toHaveBeenCalled();
});

test('while Google is asked, the wait can be ended without a word', async () => {
  const consent = Promise.withResolvers<unknown>();
  host.googleSignIn.mockReturnValue(consent.promise);
  host.cancelGoogleSignIn.mockImplementation(async () =>
    consent.resolve({ success: false, error: 'Google sign-in was cancelled' }),
  );
  await press('Continue with Google');
  expect(screen.getByRole<HTMLButtonElement>('button', { name: 'Waiting for Google…' }).disabled).toBe(true);
  expect(screen.getByRole<HTMLButtonElement>('button', { name: 'Sign in' }).disabled).toBe(true);
  await press('Cancel Google sign-in');
  expect(await screen.findByRole('button', { name: 'Continue with Google' })).toBeTruthy();
  expect(screen.queryByRole('alert')).toBeNull();
});

test("Google's failures are told in the host's words, and its account leads in", async () => {
  fakeBackend({
    ...answers,
    [`POST ${ACCOUNTS}:signInWithIdp`]: ({ body }: SentRequest) =>
      new Response(
        JSON.stringify({
          localId: 'asha',
          idToken: new URLSearchParams((body as { postBody: string }).postBody).get('id_token'),
          refreshToken: 'r',
          expiresIn: '3600',
        }),
      ),
  });
  host.googleSignIn.mockResolvedValueOnce({ success: false, error: 'Google sign-in timed out' });
  await press('Continue with Google');
  expect((await screen.findByRole('alert')).textContent).toBe('Google sign-in timed out');

  host.googleSignIn.mockResolvedValueOnce({ success: true, idToken: 'asha@example.com#google' });
  await press('Continue with Google');
  await waitFor(() => expect(store.getState().auth.accessToken).toBe('asha@example.com#google'));
});

test('a reset link goes to the address, and once more on request', async () => {
  const sent = fakeBackend({ 'POST /auth/forgot-password': null });
  await press('Forgot password?');
  await userEvent.type(email(), 'Asha@Example.com{Enter}');
  expect(await screen.findByText(/^If asha@example.com is registered/)).toBeTruthy();
  expect(document.activeElement?.textContent).toBe('Check your inbox');

  await press('Resend link');
  await waitFor(() => expect(sent).toHaveLength(2));
  for (const { body } of sent) expect(body).toEqual({ email: 'asha@example.com' });
  await press('Back to sign in');
  expect(email().value).toBe('');
});

test.each([
  { status: 429, shown: 'Too many attempts. Please wait a minute and try again.' },
  { status: 404, shown: 'Could not send the reset link right now. Please try again.' },
])('a reset request answered $status says "$shown"', async ({ status, shown }) => {
  fakeBackend({ 'POST /auth/forgot-password': refuse(status) });
  await press('Forgot password?');
  await userEvent.type(email(), 'asha@example.com{Enter}');
  expect((await screen.findByText(shown)).getAttribute('role')).toBe('alert');
  expect(email().value).toBe('asha@example.com');
});
