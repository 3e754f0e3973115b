import { fakeBackend, refuse } from '../../testing/fakeBackend.ts';
import { authUser, identityAnswers, person } from '../../testing/people.ts';
import { act, cleanup, render, screen, within } from '@testing-library/react';
import userEvent from '@testing-library/user-event';
import { Provider } from 'react-redux';
import { MemoryRouter, Route, Routes } from 'react-router';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { store } from '../../store/store.ts';
import '../../locales/catalogue.ts';
import { credentialsReceived } from '../authSlice.ts';
import { signOutFirebase } from '../identityProvider.ts';
import { PasswordChangePage } from './PasswordChangePage.tsx';

const answers = {
  ...identityAnswers(),
  'POST /auth/change-password': null,
  'POST /auth/login': person('asha'),
};
const saveToken = vi.fn<() => Promise<void>>(async () => {});

const openAs = (user = authUser('asha', { isPasswordChangeRequired: true })) => {
  store.dispatch(credentialsReceived({ accessToken: 'old', user }));
  render(
    <Provider store={store}>
      <MemoryRouter initialEntries={['/password-change']}>
        <Routes>
          <Route path="/password-change" element={<PasswordChangePage />} />
          <Route path="/kyc" element={<p>Next step</p>} />
        </Routes>
      </MemoryRouter>
    </Provider>,
  );
};

beforeEach(() => {
  window.api = { auth: { saveToken } };
});

afterEach(async () => {
  await act(signOutFirebase);
  cleanup();
});

const newPassword = () => screen.getByLabelText<HTMLInputElement>('New password');
const confirmation = () => screen.getByLabelText<HTMLInputElement>('Confirm password');

const choose = async (password: string, confirmed = password) => {
  await userEvent.type(newPassword(), password);
  await userEvent.type(confirmation(), `${confirmed}{Enter}`);
};

const STRONG = 'Ledger#2025';

test('a permanent password is saved, signed in with and left behind', async () => {
  const sent = fakeBackend(answers);
  openAs();
  await choose(STRONG);
  expect(await screen.findByText('Next step')).toBeTruthy();

  const [change, signIn] = sent;
  expect(change).toMatchObject({ name: 'POST /auth/change-password', body: { newPassword: STRONG } });
  expect(signIn?.body).toMatchObject({ email: 'asha@example.com', password: STRONG });
  expect(sent.at(-1)?.name).toBe('POST /auth/login');
  const { accessToken, user } = store.getState().auth;
  expect(saveToken).toHaveBeenLastCalledWith(accessToken);
  expect(user?.isPasswordChangeRequired).toBe(false);
});

test.each([
  {
    why: 'a refused password',
    answer: refuse(400, 'Choose one that you have not used before'),
    atField: true,
  },
  { why: 'a server error', answer: refuse(500, 'The server is busy'), atField: false },
])('$why is told at the field: $atField', async ({ answer, atField }) => {
  fakeBackend({ ...answers, 'POST /auth/change-password': answer });
  openAs();
  await choose(STRONG);
  const text = await screen.findByText(answer.body.message as string);
  expect(newPassword().getAttribute('aria-invalid')).toBe(String(atField));
  expect(text.closest('[role=alert]') === null).toBe(atField);
  expect([newPassword().value, confirmation().value]).toEqual([STRONG, STRONG]);
});

test('a dropped line and a failed new sign-in leave the page open', async () => {
  const { 'POST /auth/change-password': _unanswered, ...others } = answers;
  fakeBackend(others);
  openAs();
  await choose(STRONG);
  expect((await screen.findByRole('alert')).textContent).toBe('Unable to update password. Please try again.');

  fakeBackend({ ...answers, 'POST /auth/login': refuse(400, 'This firm is being moved') });
  await userEvent.click(screen.getByRole('button', { name: 'Update password and continue' }));
  expect(await screen.findByText('This firm is being moved')).toBeTruthy();
  expect(newPassword().getAttribute('aria-invalid')).toBe('false');
});

test('someone without an address has to sign in again', async () => {
  const sent = fakeBackend(answers);
  openAs({ ...authUser('asha'), email: '' });
  await choose(STRONG);
  expect((await screen.findByRole('alert')).textContent).toMatch('Your session has expired');
  expect(sent).toEqual([]);
});

test('the checklist follows the typing', async () => {
  const sent = fakeBackend(answers);
  openAs();
  await choose('Abcdef1', 'Abc');
  const rules = within(screen.getByRole('list', { name: 'Password requirements' })).getAllByRole('listitem');
  const unmet = rules.filter(rule => rule.querySelector('.lucide-circle')).map(rule => rule.textContent);
  expect(unmet).toEqual(['8–128 characters', 'One special character']);
  expect(screen.getByText(/^Password must be 8–128 characters/)).toBeTruthy();
  expect(screen.getByText('Passwords must match.')).toBeTruthy();

  await userEvent.clear(newPassword());
  await userEvent.type(newPassword(), 'Abc');
  expect(confirmation().getAttribute('aria-invalid')).toBeNull();
  expect(sent).toEqual([]);
});
