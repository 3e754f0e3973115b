import { fakeBackend, refuse } from '../testing/fakeBackend.ts';
import { authUser } from '../testing/people.ts';
import { act, cleanup, fireEvent, render, screen, waitFor } from '@testing-library/react';
import { afterEach, beforeAll, expect, test, vi } from 'vitest';
import '../locales/catalogue.ts';
import { credentialsReceived, unauthenticated } from '../session/authSlice.ts';
import { AppErrorBoundary } from '../app/AppErrorBoundary.tsx';
import { AppProviders } from '../app/AppProviders.tsx';
import { apiErrorMessage } from '../requests/apiErrors.ts';
import { baseApi } from '../requests/baseApi.ts';
import { confirmDialog } from './confirmDialog.ts';
import { ConfirmDialog } from './ConfirmDialogHost.tsx';
import { store } from '../store/store.ts';
import { loadToastSurface } from './toasts.ts';

const { endpoints } = baseApi.injectEndpoints({
  endpoints: build => ({
    readPage: build.query<unknown, void>({ query: () => '/page' }),
    savePage: build.mutation<unknown, void>({ query: () => ({ url: '/page', method: 'PUT' }) }),
  }),
});

const { readPage, savePage } = endpoints;
const failRead = async () => {
  await store.dispatch(readPage.initiate(undefined, { subscribe: false, forceRefetch: true }));
};
const failSave = async () => {
  await store.dispatch(savePage.initiate());
};
const failInline = async () => {
  const { error } = await store.dispatch(savePage.initiate());
  apiErrorMessage(error, '');
};

// A toast that leaves stays in this page, which plays no animations.
const toasts = () =>
  [...document.querySelectorAll('.ant-message-notice:not(.ant-message-fade-leave)')].map(
    toast => toast.textContent,
  );

beforeAll(async () => {
  await Promise.all([loadToastSurface(), ConfirmDialog.preload()]);
});

afterEach(async () => {
  const { message } = await loadToastSurface();
  act(() => message.destroy());
  cleanup();
  vi.restoreAllMocks();
});

test.each([
  {
    what: 'a change with a reason',
    fail: failSave,
    message: 'The page is locked',
    toast: 'The page is locked',
  },
  { what: 'a change without one', fail: failSave, toast: 'Something went wrong. Please try again.' },
  { what: 'a read with a reason', fail: failRead, message: 'The page is gone', toast: 'The page is gone' },
  { what: 'a read without one', fail: failRead, toast: undefined },
  { what: 'a form that shows it itself', fail: failInline, message: 'The page is locked', toast: undefined },
])('$what that fails twice: $toast', async ({ fail, message, toast }) => {
  fakeBackend({ 'PUT /page': refuse(409, message), 'GET /page': refuse(404, message) });
  await act(fail);
  await act(fail);
  await act(async () => new Promise(resolve => void setTimeout(resolve, 50)));
  expect(toasts()).toEqual(toast ? [toast] : []);
});

test('someone whose access was taken away reads why', async () => {
  act(() => {
    store.dispatch(credentialsReceived({ accessToken: 'token', user: authUser('asha') }));
  });
  fakeBackend({
    'GET /page': refuse(403, 'This firm has been removed, suspended or disabled by administration'),
  });
  await act(failRead);
  await waitFor(() =>
    expect(toasts()).toEqual(['This firm has been removed, suspended or disabled by administration']),
  );
  act(() => void store.dispatch(unauthenticated()));
});

test.each([
  { press: 'Confirm', answer: true },
  { press: 'Cancel', answer: false },
  { press: 'Escape', answer: false },
])('a question answered with $press gives $answer', async ({ press, answer }) => {
  render(<AppProviders>page</AppProviders>);
  const asked = confirmDialog('Delete it?\nIt is gone then.');
  expect(await screen.findByText('Please confirm')).toBeTruthy();
  if (press === 'Escape') fireEvent.keyDown(screen.getByRole('dialog'), { key: 'Escape' });
  else fireEvent.click(screen.getByRole('button', { name: press }));
  expect(await asked).toBe(answer);
});

test('a question that another one covers is answered with no', async () => {
  render(<AppProviders>page</AppProviders>);
  const first = confirmDialog('First?');
  const second = confirmDialog('Second?', { title: 'Sure?', okText: 'Do it', variant: 'danger' });
  expect(await first).toBe(false);
  fireEvent.click(await screen.findByRole('button', { name: 'Do it' }));
  expect(await second).toBe(true);
});

test('a question goes with the session it was asked in', async () => {
  act(() => void store.dispatch(credentialsReceived({ accessToken: 'token', user: authUser('asha') })));
  render(<AppProviders>page</AppProviders>);
  const asked = confirmDialog('Delete client "Rao & Sons"?');
  await screen.findByText(/Rao & Sons/);
  act(() => void store.dispatch(unauthenticated()));
  expect(await asked).toBe(false);
  expect(screen.queryByText(/Rao & Sons/)).toBeNull();
});

test('a screen that fails leaves a way back', async () => {
  vi.spyOn(console, 'error').mockImplementation(() => {});
  let isBroken = true;
  const Fragile = () => {
    if (isBroken) throw new Error('broken');
    return 'whole again';
  };
  render(
    <AppErrorBoundary>
      <Fragile />
    </AppErrorBoundary>,
  );
  expect(screen.getByText('Something went wrong')).toBeTruthy();
  isBroken = false;
  fireEvent.click(screen.getByRole('button', { name: 'Try again' }));
  expect(screen.getByText('whole again')).toBeTruthy();
});
