import { fakeBackend, refuse, type SentRequest } from '../testing/fakeBackend.ts';
import { authUser, identityAnswers } from '../testing/people.ts';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { credentialsReceived, unauthenticated } from './authSlice.ts';
import { getFirebaseAuth, reauthenticateWithPassword } from './identityProvider.ts';
import { baseApi, path, serializeParams } from '../requests/baseApi.ts';
import type { ApiError } from '../requests/apiErrors.ts';
import { store } from '../store/store.ts';

// What toasts are drawn with would take longer than all these tests.
vi.mock('../notices/floatingMessages.ts', () => ({ message: { open: () => {} } }));

const notesApi = baseApi.injectEndpoints({
  endpoints: build => ({
    getNote: build.query<unknown, number>({ query: id => path`/notes/${id}` }),
    saveNote: build.mutation<unknown, void>({ query: () => ({ url: '/notes', method: 'POST' }) }),
  }),
});

const readNote = (id: number) =>
  store.dispatch(notesApi.endpoints.getNote.initiate(id, { forceRefetch: true, subscribe: false }));

const signIn = async (id: string) => {
  const accessToken = await reauthenticateWithPassword(`${id}@example.com`, 'secret');
  store.dispatch(credentialsReceived({ accessToken, user: authUser(id) }));
  return accessToken;
};

const status = () => store.getState().auth.status;
const tokenOf = (request: SentRequest) => request.headers.get('authorization');
const refreshes = (sent: SentRequest[]) => sent.filter(one => one.name.includes('securetoken'));

beforeEach(() => {
  // A forced sign-out keeps later ones quiet for a while.
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout', 'Date'] });
});

afterEach(async () => {
  store.dispatch(unauthenticated());
  await vi.advanceTimersByTimeAsync(5000);
  vi.useRealTimers();
  vi.restoreAllMocks();
});

test('requests that find their token expired share one refresh and are repeated with its token', async () => {
  const identity = identityAnswers();
  fakeBackend(identity);
  const expired = `Bearer ${await signIn('asha')}`;
  const answerNote = (request: SentRequest) =>
    tokenOf(request) === expired ? refuse(401, 'Token expired') : request.name;
  const sent = fakeBackend({
    ...identity,
    'GET /notes/1': answerNote,
    'GET /notes/2': answerNote,
    'GET /notes/3': answerNote,
  });

  const answers = await Promise.all([1, 2, 3].map(readNote));

  expect(answers.map(answer => answer.data)).toEqual([1, 2, 3].map(id => ({ data: `GET /notes/${id}` })));
  expect(refreshes(sent)).toHaveLength(1);
  expect(sent.filter(one => one.name.startsWith('GET') && tokenOf(one) !== expired)).toHaveLength(3);
  expect(sent.every(one => !one.name.startsWith('GET') || one.headers.get('x-firm-id') === 'firm-1')).toBe(
    true,
  );
  expect(status()).toBe('authenticated');
});

test.each([
  { refusals: [401], message: 'User account is suspended', ends: true, refreshed: 0 },
  { refusals: [403], message: 'This firm was SUSPENDED or disabled', ends: true, refreshed: 0 },
  { refusals: [403], message: 'You may not delete tasks', ends: false, refreshed: 0 },
  { refusals: [401, 401], message: 'Token expired', ends: true, refreshed: 1 },
  { refusals: [401, 403], message: 'Token expired', ends: false, refreshed: 1 },
  { refusals: [500], message: 'User account is suspended', ends: false, refreshed: 0 },
])('$refusals "$message" ends the session: $ends', async ({ refusals, message, ends, refreshed }) => {
  const identity = identityAnswers();
  fakeBackend(identity);
  await signIn('asha');
  const left = [...refusals];
  const sent = fakeBackend({ ...identity, 'GET /notes/1': () => refuse(left.shift() ?? 200, message) });

  await readNote(1);

  expect(status()).toBe(ends ? 'unauthenticated' : 'authenticated');
  expect(getFirebaseAuth().currentUser === null).toBe(ends);
  expect(refreshes(sent)).toHaveLength(refreshed);
});

const TOKENS = 'POST /securetoken.googleapis.com/v1/token';
const refusal = (code: number, message: string) => () =>
  new Response(JSON.stringify({ error: { code, message } }), { status: code });

test.each([
  { why: 'no network', renewal: {}, ends: false },
  {
    why: 'a gateway',
    renewal: { [TOKENS]: new Response('<h1>Bad gateway</h1>', { status: 502 }) },
    ends: false,
  },
  { why: 'a provider that is down', renewal: { [TOKENS]: refusal(503, 'Unavailable') }, ends: false },
  { why: 'a session that was ended', renewal: { [TOKENS]: refusal(400, 'TOKEN_EXPIRED') }, ends: true },
  { why: 'a disabled account', renewal: { [TOKENS]: refusal(400, 'USER_DISABLED') }, ends: true },
])('a token that cannot be renewed for $why ends the session: $ends', async ({ renewal, ends }) => {
  fakeBackend(identityAnswers());
  await signIn('asha');
  fakeBackend({ 'GET /notes/1': refuse(401, 'Token expired'), ...renewal });

  const { error } = await readNote(1);

  expect(status()).toBe(ends ? 'unauthenticated' : 'authenticated');
  expect(getFirebaseAuth().currentUser === null).toBe(ends);
  // Where nobody refused the person, what they see is a line that failed; the others leave the screen.
  expect((error as Partial<ApiError>).status).toBe(ends ? undefined : 'FETCH_ERROR');
});

test('a request that nobody answers comes to an end', async () => {
  fakeBackend({ 'GET /notes/1': () => new Promise(() => {}) });
  const answer = readNote(1);
  await vi.advanceTimersByTimeAsync(40_000);
  expect((await answer).error).toMatchObject({ status: 'TIMEOUT_ERROR' });
});

test('another try after a lost answer bears the same id, and what is sent again after an answer a new one', async () => {
  const answers = [new Response('<h1>Bad gateway</h1>', { status: 502 }), {}, {}];
  const sent = fakeBackend({ 'POST /notes': () => answers.shift() });
  for (let count = 0; count < 3; count += 1) {
    await store.dispatch(notesApi.endpoints.saveNote.initiate());
    await vi.advanceTimersByTimeAsync(2000);
  }
  const [lost, again, another] = sent.map(one => one.headers.get('x-try-id'));
  expect(again).toBe(lost);
  expect(another).not.toBe(lost);
});

test('a late refusal of one person neither reaches the next nor is repeated for them', async () => {
  const identity = identityAnswers();
  fakeBackend(identity);
  await signIn('asha');
  const expired = Promise.withResolvers<unknown>();
  const suspended = Promise.withResolvers<unknown>();
  const sent = fakeBackend({
    ...identity,
    'POST /notes': () => expired.promise,
    'GET /notes/1': () => suspended.promise,
  });
  const save = store.dispatch(notesApi.endpoints.saveNote.initiate());
  const read = readNote(1);
  await vi.waitFor(() => expect(sent).toHaveLength(2));

  store.dispatch(unauthenticated());
  await signIn('bela');
  expired.resolve(refuse(401, 'Token expired'));
  suspended.resolve(refuse(401, 'User account is suspended'));
  await Promise.all([save, read]);
  await vi.advanceTimersByTimeAsync(1000);

  expect(store.getState().auth.user?.id).toBe('bela');
  expect(sent.filter(one => one.name === 'POST /notes')).toHaveLength(1);
  expect(refreshes(sent)).toHaveLength(0);
});

test('a refusal while nobody is signed in changes nothing', async () => {
  store.dispatch(unauthenticated());
  const sent = fakeBackend({ 'GET /notes/1': refuse(401, 'User is not authenticated') });
  const before = store.getState().auth;
  await readNote(1);
  expect(sent).toHaveLength(1);
  expect(store.getState().auth).toBe(before);
});

test('addresses and parameters are escaped, lists repeat their key and absent values are left out', () => {
  expect(path`/tasks/${'a/b?c'}/notes/${7}`).toBe('/tasks/a%2Fb%3Fc/notes/7');
  expect(
    serializeParams({ status: ['OPEN', 'DONE'], none: undefined, empty: '', search: 'a b', list: [] }),
  ).toBe('status=OPEN&status=DONE&empty=&search=a%20b');
});
