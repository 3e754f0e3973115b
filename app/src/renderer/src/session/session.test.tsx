import { fakeBackend, refuse, type SentRequest } from '../testing/fakeBackend.ts';
import { authUser, identityAnswers, person } from '../testing/people.ts';
import { act, cleanup, render, screen } from '@testing-library/react';
import { Provider } from 'react-redux';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { baseApi, dataOf } from '../requests/baseApi.ts';
import { message } from '../notices/floatingMessages.ts';
import { store } from '../store/store.ts';
import { useAppSelector } from '../store/storeHooks.ts';
import { saveTaskFilters, type TaskListFilters } from '../widgets/tableFiltersSlice.ts';
import { credentialsReceived } from './authSlice.ts';
import { getFirebaseAuth, reauthenticateWithPassword, signOutFirebase } from './identityProvider.ts';
import { LongStart } from './LongStart.tsx';
import { useAuthBootstrap } from './useAuthBootstrap.ts';
import { useLogout } from './useLogout.ts';

vi.mock('../notices/floatingMessages.ts', () => ({ message: { open: vi.fn<() => void>() } }));

const { useGetDiaryQuery } = baseApi.injectEndpoints({
  endpoints: build => ({
    getDiary: build.query<string, void>({ query: () => '/diary', transformResponse: dataOf<string> }),
  }),
});

const Diary = () => <p>{useGetDiaryQuery().data ?? 'empty page'}</p>;

function Page() {
  useAuthBootstrap();
  const logout = useLogout();
  const { status, user } = useAppSelector(state => state.auth);
  if (status === 'loading') return <LongStart />;
  if (status !== 'authenticated') return <p>{status}</p>;
  return (
    <>
      <h1>{user?.name}</h1>
      <Diary />
      <button type="button" onClick={() => void logout()}>
        Sign out
      </button>
    </>
  );
}

const openPage = () =>
  render(
    <Provider store={store}>
      <Page />
    </Provider>,
  );

const signInAs = (id: string) => act(async () => reauthenticateWithPassword(`${id}@example.com`, 'secret'));

const bearer = ({ headers }: SentRequest) => /^Bearer (\w+)@/.exec(headers.get('authorization') ?? '')?.[1];
const loginOf = ({ body }: SentRequest) =>
  person((body as { idToken: string }).idToken.split('@')[0] ?? '', { isSuperAdmin: true });

const answers = {
  ...identityAnswers(),
  'POST /auth/login': loginOf,
  'GET /diary': (request: SentRequest) => `diary of ${bearer(request)}`,
};

const host = {
  saveToken: vi.fn<() => Promise<void>>(async () => {}),
  clearToken: vi.fn<() => Promise<void>>(async () => {}),
};

beforeEach(() => {
  window.api = { auth: host };
  fakeBackend(answers);
});

afterEach(async () => {
  await act(signOutFirebase);
  cleanup();
  vi.restoreAllMocks();
});

test('a start that nobody answers says so, and goes on by itself as soon as somebody does', async () => {
  vi.spyOn(console, 'error').mockImplementation(() => {});
  await reauthenticateWithPassword('asha@example.com', 'secret');
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout', 'setInterval', 'clearInterval'] });
  openPage();
  for (const outage of [
    () => Promise.reject(new TypeError('Failed to fetch')),
    refuse(503, 'The database is starting'),
    () => new Response('<h1>Bad gateway</h1>', { status: 502 }),
  ]) {
    fakeBackend({ ...answers, 'POST /auth/login': outage });
    await act(() => vi.advanceTimersByTimeAsync(20_000));
    expect(screen.getByText(/^No answer from the server yet/)).toBeTruthy();
  }
  fakeBackend(answers);
  await act(() => vi.advanceTimersByTimeAsync(20_000));
  vi.useRealTimers();
  await screen.findByText('diary of asha');
  expect(host.clearToken).not.toHaveBeenCalled();
});

test('whoever signs in next sees nothing of the last person', async () => {
  openPage();
  await signInAs('asha');
  await screen.findByText('diary of asha');
  store.dispatch(saveTaskFilters({ taskSearch: 'Asha' } as TaskListFilters));

  act(() => screen.getByText('Sign out').click());
  await screen.findByText('unauthenticated');
  fakeBackend({ ...answers, 'GET /diary': () => new Promise(() => {}) });
  await signInAs('bela');

  await screen.findByText('bela');
  expect(screen.getByText('empty page')).toBeTruthy();
  expect(store.getState().tableFilters.tasks).toBeUndefined();
});

test('whoever is signed out from elsewhere is told so, and whoever signs out is not', async () => {
  // The tests before this one were told the same, and nobody is told twice within seconds.
  vi.spyOn(performance, 'now').mockReturnValue(performance.now() + 10_000);
  openPage();
  await signInAs('asha');
  await screen.findByText('diary of asha');
  act(() => screen.getByText('Sign out').click());
  await screen.findByText('unauthenticated');
  await signInAs('asha');
  await screen.findByText('diary of asha');
  expect(message.open).not.toHaveBeenCalled();
  await act(signOutFirebase);
  await screen.findByText('unauthenticated');
  await vi.waitFor(() =>
    expect(message.open).toHaveBeenCalledWith(
      expect.objectContaining({ content: 'Your session has ended. Please sign in again.' }),
    ),
  );
});

test('the same person finds their filters again', async () => {
  openPage();
  await signInAs('asha');
  await screen.findByText('diary of asha');
  store.dispatch(saveTaskFilters({ taskSearch: 'GST' } as TaskListFilters));
  await act(signOutFirebase);
  await screen.findByText('unauthenticated');
  await signInAs('asha');
  await screen.findByText('diary of asha');
  expect(store.getState().tableFilters.tasks?.taskSearch).toBe('GST');
});

test('a host that cannot delete its token does not keep the person signed in', async () => {
  openPage();
  await signInAs('asha');
  await screen.findByText('diary of asha');
  host.clearToken.mockRejectedValueOnce(new Error('locked')).mockRejectedValueOnce(new Error('locked'));
  vi.spyOn(console, 'error').mockImplementation(() => {});
  await act(signOutFirebase);
  await screen.findByText('unauthenticated');
  expect(store.getState().api.queries).toEqual({});
});

test('a login that is answered after the sign-out lets nobody in', async () => {
  openPage();
  const login = Promise.withResolvers<unknown>();
  const sent = fakeBackend({ ...answers, 'POST /auth/login': () => login.promise });
  await signInAs('asha');
  await vi.waitFor(() => expect(sent.some(one => one.name === 'POST /auth/login')).toBe(true));
  await act(signOutFirebase);
  await act(async () => login.resolve(person('asha')));
  expect(await screen.findByText('unauthenticated')).toBeTruthy();
});

test('a late report that nobody is signed in does not end a fresh sign-in', async () => {
  openPage();
  await signInAs('asha');
  await screen.findByText('asha');
  const cleared = Promise.withResolvers<void>();
  host.clearToken.mockReturnValueOnce(cleared.promise);
  await act(signOutFirebase);
  await signInAs('bela');
  await screen.findByText('bela');
  await act(async () => cleared.resolve());
  expect(screen.getByText('bela')).toBeTruthy();
});

test.each([
  { why: 'a refused account', login: refuse(403, 'User account is suspended'), keepsUser: false },
  { why: 'no active firm', login: { ...person('asha'), roles: [] }, keepsUser: false },
  { why: 'a server error', login: refuse(503), keepsUser: true },
  { why: 'an answer without roles', login: { ...person('asha'), roles: undefined }, keepsUser: true },
])(
  '$why leads to the sign-in page; the provider keeps its user: $keepsUser',
  async ({ login, keepsUser }) => {
    vi.spyOn(console, 'error').mockImplementation(() => {});
    openPage();
    const sent = fakeBackend({ ...answers, 'POST /auth/login': login });
    await signInAs('asha');
    await vi.waitFor(() => expect(host.clearToken).toHaveBeenCalled());
    await vi.waitFor(() => expect(store.getState().auth.accessToken).toBeNull());
    expect(screen.getByText('unauthenticated')).toBeTruthy();
    expect(getFirebaseAuth().currentUser !== null).toBe(keepsUser);
    expect(sent.filter(one => one.name === 'POST /auth/login')).toHaveLength(1);
  },
);

test('a dropped line does not throw out whom the sign-in page has just let in', async () => {
  const log = vi.spyOn(console, 'error').mockImplementation(() => {});
  openPage();
  const login = Promise.withResolvers<unknown>();
  fakeBackend({ ...answers, 'POST /auth/login': () => login.promise });
  await signInAs('asha');
  act(() => {
    store.dispatch(credentialsReceived({ accessToken: 'asha@example.com#0', user: authUser('asha') }));
  });
  await act(async () => login.resolve(refuse(502)));
  await vi.waitFor(() => expect(log).toHaveBeenCalled());
  expect(screen.getByText('asha')).toBeTruthy();
});
