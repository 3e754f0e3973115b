import { fakeBackend } from '../testing/fakeBackend.ts';
import { authUser } from '../testing/people.ts';
import { act, cleanup, fireEvent, render, screen, waitFor, within } from '@testing-library/react';
import userEvent from '@testing-library/user-event';
import { Provider } from 'react-redux';
import { HashRouter, Route, Routes } from 'react-router';
import { afterEach, expect, test } from 'vitest';
import { store } from '../store/store.ts';
import { chatApi } from '../chat/chatApi.ts';
import { credentialsReceived, unauthenticated } from '../session/authSlice.ts';
import { AppLayout } from './AppLayout.tsx';

const counts = {
  'GET /notifications/unread-count': { unread: 3, latestAt: null },
  'GET /inbox/unread-count': { total: 150, byChannel: {} },
  'GET /chat/threads': [{ id: 't1', unreadCount: 4 }, { id: 't2' }],
  'GET /circle/me': { gate: 'ok' },
  'GET /circle/counts': { pendingResponses: 2, pendingAccessRequests: 1 },
  'GET /circle/threads/unread-count': { count: 5 },
  'GET /hrms/config/settings': { hrmsEnabled: true },
  'GET /clients': [],
  // What has no answer would count as a server out of reach.
  'GET /notifications/preferences': { desktopMuted: [], mandatoryTypes: [] },
  'GET /firms/profile-completion': { canView: false },
  'GET /hrms/attendance/today': { hrmsEnabled: false },
};

const ASKED_BY_EVERYONE = [
  'GET /firms/profile-completion',
  'GET /notifications/preferences',
  'GET /notifications/unread-count',
];

const openFrame = async (permissions: string[], answers: Record<string, unknown> = {}) => {
  const sent = fakeBackend({ ...counts, ...answers });
  act(() => {
    store.dispatch(
      credentialsReceived({
        accessToken: 'token',
        user: authUser('u1', { name: 'asha devi rao', role: { permissions } }),
      }),
    );
  });
  render(
    <Provider store={store}>
      <HashRouter>
        <Routes>
          <Route element={<AppLayout />}>
            <Route path="*" element={<input aria-label="Note" />} />
          </Route>
        </Routes>
      </HashRouter>
    </Provider>,
  );
  // All but the socket's question, which has a rhythm of its own.
  const asked = () =>
    sent
      .filter(({ name }) => name !== 'POST /ws/ticket')
      .map(({ name, params }) => [name, ...params.values()].join(' '));
  await waitFor(() => expect(asked().length).toBeGreaterThan(1));
  // Some answers lead to further questions.
  await act(async () => new Promise(resolve => setTimeout(resolve, 50)));
  return { sent, asked };
};

afterEach(() => {
  cleanup();
  act(() => void store.dispatch(unauthenticated()));
  window.location.hash = '';
});

const sidebar = () =>
  within(screen.getByRole('navigation'))
    .getAllByRole('menuitem')
    .map(item => item.textContent);

test.each<[string, string[], string[], string[], Record<string, unknown>?]>([
  ['nobody in particular', [], ['Settings'], []],
  ['direct messages alone', ['inbox:view'], ['MDM4', 'Settings'], ['GET /chat/threads 10 1']],
  [
    'the circle and HR',
    ['hrms:view'],
    ['MDM5', 'Circle3', 'Employees & HR', 'Settings'],
    [
      'GET /circle/counts',
      'GET /circle/me false',
      'GET /circle/threads/unread-count',
      'GET /hrms/config/settings',
    ],
  ],
  [
    'a firm outside the circle that has switched HR off',
    ['hrms:view'],
    ['MDM', 'Circle', 'Settings'],
    ['GET /circle/me false', 'GET /hrms/config/settings'],
    { 'GET /circle/me': { gate: 'enroll' }, 'GET /hrms/config/settings': { hrmsEnabled: false } },
  ],
  [
    'the inbox, the forum and tasks of others',
    ['inbox:whatsapp:access', 'knowledgebase:view', 'tasks:view.all'],
    ['Inbox150', 'Forum3', 'Knowledgebase', 'Settings'],
    ['GET /inbox/unread-count', 'GET /notifications/unread-count FORUM'],
  ],
  [
    'every area, HR included though it is off',
    ['dashboard', 'inbox', 'tasks', 'clients', 'knowledgebase', 'finances', 'users', 'hrms'].map(
      area => `${area}:*`,
    ),
    [
      'Dashboard',
      'Inbox150',
      'MDM9',
      'Task Triage',
      'Clients',
      'Circle3',
      'Forum3',
      'Knowledgebase',
      'Finances',
      'User Management',
      'Employees & HR',
      'Settings',
    ],
    [
      'GET /chat/threads 10 1',
      'GET /circle/counts',
      'GET /circle/me false',
      'GET /circle/threads/unread-count',
      'GET /clients 20 1 true',
      'GET /hrms/attendance/today',
      'GET /hrms/config/settings',
      'GET /inbox/unread-count',
      'GET /notifications/unread-count FORUM',
    ],
    { 'GET /hrms/config/settings': { hrmsEnabled: false } },
  ],
])('%s: shows and asks for no more than that', async (_who, permissions, items, questions, answers) => {
  const { asked } = await openFrame(permissions, answers);
  await waitFor(() => expect(sidebar()).toEqual(items));
  await waitFor(() => expect(asked().sort()).toEqual([...ASKED_BY_EVERYONE, ...questions].sort()));
});

test('Ctrl+R reloads the data and leaves the page and what is typed alone', async () => {
  const { sent, asked } = await openFrame(['inbox:view']);
  const note = screen.getByLabelText<HTMLInputElement>('Note');
  await userEvent.type(note, 'half a sentence');
  const shown = [...ASKED_BY_EVERYONE, 'GET /chat/threads 10 1'].sort();
  await waitFor(() => expect(asked().sort()).toEqual(shown));
  // Whoever has scrolled down a list wants to see what is new at its top.
  await act(async () => store.dispatch(chatApi.endpoints.getChatThreads.initiate({ page: 2 })));
  sent.length = 0;

  expect(fireEvent.keyDown(note, { key: 'R', ctrlKey: true, shiftKey: true })).toBe(true);
  expect(fireEvent.keyDown(note, { key: 'r', ctrlKey: true })).toBe(false);
  expect(screen.getByRole<HTMLButtonElement>('button', { name: 'Refresh' }).disabled).toBe(true);
  await waitFor(() => expect(asked().sort()).toEqual(shown));
  expect(note.value).toBe('half a sentence');
  await waitFor(() =>
    expect(screen.getByRole<HTMLButtonElement>('button', { name: 'Refresh' }).disabled).toBe(false),
  );
});

test('a refresh says when the server is out of reach', async () => {
  await openFrame(['inbox:email:access']);
  await waitFor(() => expect(sidebar()).toEqual(['Inbox150', 'Settings']));
  fakeBackend({});
  await userEvent.click(screen.getByRole('button', { name: 'Refresh' }));
  await screen.findByText(/Could not reach the server/);
  expect(sidebar()).toEqual(['Inbox150', 'Settings']);
});

test('people reach their own profile, and the sidebar stays as they left it', async () => {
  await openFrame([]);
  await userEvent.click(screen.getByRole('button', { name: 'Hide sidebar' }));
  await userEvent.click(screen.getByRole('button', { name: 'asha devi rao' }));
  expect(await screen.findByText('AD')).toBeDefined();
  await userEvent.click(screen.getByText('My Profile'));
  expect(window.location.hash).toBe('#/user-management/u1');
  expect(screen.getByRole('button', { name: 'Show sidebar' })).toBeDefined();
});

test('in a narrow window the sidebar lies over the page until somebody has chosen', async () => {
  const { innerWidth } = window;
  window.innerWidth = 700;
  await openFrame(['inbox:view']);
  expect(screen.queryByRole('menuitem', { name: /MDM/ })).toBeNull();
  await userEvent.click(screen.getByRole('button', { name: 'Show sidebar' }));
  await userEvent.click(await screen.findByRole('menuitem', { name: /MDM/ }));
  expect(window.location.hash).toBe('#/mdm');
  expect(screen.getByRole('button', { name: 'Show sidebar' })).toBeDefined();
  window.innerWidth = innerWidth;
});
