import { envelope, fakeBackend, refuse } from '../testing/fakeBackend.ts';
import type { DashboardStats } from '@morvela/contract/dashboard';
import type { FirmRole } from '@morvela/contract/auth';
import { act, cleanup, render, screen, waitFor } from '@testing-library/react';
import userEvent from '@testing-library/user-event';
import { Provider } from 'react-redux';
import { MemoryRouter, Route, Routes, useLocation } from 'react-router';
import { afterEach, expect, test, vi } from 'vitest';
import { baseApi } from '../requests/baseApi.ts';
import { store } from '../store/store.ts';
import { credentialsReceived } from '../session/authSlice.ts';
import { authUser } from '../testing/people.ts';
import { DashboardPage } from './DashboardPage.tsx';

const stats: DashboardStats = {
  openTasks: 40,
  overdueTasks: 4,
  criticalTasks: 1,
  clientsWithOpenTasks: 3,
  openTasksByPriority: { CRITICAL: 1, HIGH: 9, MEDIUM: 20, LOW: 10 },
  highPriorityTasks: [
    { id: 't1', title: 'GSTR-3B', priority: 'CRITICAL', dueDate: '2025-03-05', assignedTo: 'Asha Rao' },
  ],
  teamBandwidth: [{ userId: 'asha', name: 'Asha Rao', tasksAssigned: 7 }],
  penalty: { accrued: 120000, projected: 0, horizonDays: 7, clientsAtRisk: 2 },
  activeClients: 12,
};

const news = [
  { id: 'd1', title: 'Notification 1', url: 'https://cbic.gov.in/1' },
  { id: 'd2', title: 'Notification 2', url: 'javascript:alert(1)' },
];

const Elsewhere = () => `At ${useLocation().pathname}`;

const openDashboard = async (
  permissions: string[],
  answers: Record<string, unknown> = {},
  role: Partial<FirmRole> = {},
) => {
  const sent = fakeBackend({
    'GET /firms/dashboard/stats': stats,
    'GET /firms/dashboard/notifications': news,
    'GET /users': [],
    ...answers,
  });
  const user = authUser('asha', { name: 'CA Asha Rao', role: { permissions, ...role } });
  store.dispatch(credentialsReceived({ accessToken: 'access', user }));
  render(
    <Provider store={store}>
      <MemoryRouter initialEntries={['/dashboard']}>
        <Routes>
          <Route path="/dashboard" element={<DashboardPage />} />
          <Route path="*" element={<Elsewhere />} />
        </Routes>
      </MemoryRouter>
    </Provider>,
  );
  await act(async () => Promise.all(store.dispatch(baseApi.util.getRunningQueriesThunk())));
  return sent;
};

const cards = () =>
  [...document.querySelectorAll('h2, [aria-busy] .truncate')].map(title => title.textContent).toSorted();

afterEach(() => {
  cleanup();
  store.dispatch(baseApi.util.resetApiState());
  vi.restoreAllMocks();
});

const MANAGER = { roleCode: 'MANAGING_PARTNER' };

test.each<[string, string[], Partial<FirmRole>, string[]]>([
  ['the dashboard alone', [], {}, ['Active Clients', 'Recent Notifications']],
  [
    'tasks',
    ['dashboard:tasks:view'],
    {},
    ['Active Clients', 'High-Priority Tasks', 'Recent Notifications', 'Tasks'],
  ],
  [
    'the team, without a say over the firm’s work',
    ['dashboard:team:view'],
    { roleCode: 'PARTNER' },
    ['Active Clients', 'Recent Notifications'],
  ],
  [
    'the team and money, as its managing partner',
    ['dashboard:team:view', 'dashboard:finance:view'],
    MANAGER,
    ['Active Clients', 'Penalty at Risk', 'Recent Notifications', 'Team Bandwidth'],
  ],
])('whoever may see %s finds just that', async (_what, permissions, role, expected) => {
  await openDashboard(permissions, {}, role);
  expect(cards()).toEqual(expected);
});

test('each thing leads where it says', async () => {
  const openWindow = vi.spyOn(window, 'open').mockReturnValue(null);
  await openDashboard(['*'], { 'GET /agentic/api/knowledge-base/documents/d2': { title: 'The whole text' } });
  screen.getByText('You have 1 critical task requiring attention today.');

  await userEvent.click(screen.getByRole('button', { name: /^Notification 1/ }));
  expect(openWindow.mock.calls).toEqual([['https://cbic.gov.in/1', '_blank', 'noopener,noreferrer']]);
  await userEvent.click(screen.getByRole('button', { name: /^Notification 2/ }));
  await screen.findByRole('dialog', { name: 'Notification' });
  expect(openWindow).toHaveBeenCalledOnce();
  await userEvent.keyboard('{Escape}');

  await userEvent.click(screen.getByRole('button', { name: /GSTR-3B/ }));
  await screen.findByText('At /task-triage/t1');
});

test('people who may not open tasks can read about them', async () => {
  await openDashboard(['dashboard:tasks:view']);
  expect(screen.getByText('GSTR-3B')).toBeDefined();
  expect(screen.queryByRole('button', { name: /GSTR-3B|View All/ })).toBeNull();
});

test('the first tasks and people stand in for figures that do not come; complete figures need neither', async () => {
  const sent = await openDashboard(['*']);
  expect(sent.map(({ name }) => name)).not.toContain('GET /tasks');
  cleanup();
  store.dispatch(baseApi.util.resetApiState());

  const task = {
    id: 't7',
    title: 'TDS return',
    status: 'PENDING',
    priority: 'CRITICAL',
    assignedToUserId: 'u',
  };
  await openDashboard(['*'], {
    'GET /firms/dashboard/stats': refuse(500),
    'GET /tasks': [task],
    'GET /users': [{ userId: 'u', name: 'Imran' }],
  });
  await screen.findByText('TDS return');
  await screen.findByText('Imran');
  screen.getByText('You have 1 critical task requiring attention today.');
  expect(screen.queryByRole('button', { name: /Penalty at Risk/ })).toBeNull();
});

test('without any figures the dashboard says so, claims no zeros, and tries again', async () => {
  await openDashboard(['dashboard:tasks:view'], {
    'GET /firms/dashboard/stats': refuse(503),
    'GET /firms/dashboard/notifications': refuse(503),
  });
  const retry = await screen.findByRole('button', { name: 'Retry' });
  expect(screen.queryByText(/You have|No high-priority/)).toBeNull();
  fakeBackend({ 'GET /firms/dashboard/stats': stats, 'GET /firms/dashboard/notifications': news });
  await userEvent.click(retry);
  await screen.findByText('GSTR-3B');
  await screen.findByText('Notification 1');
});

const penaltyOf = (taskNumber: string) => ({
  taskId: taskNumber,
  taskNumber,
  title: 'GSTR-3B',
  accrued: 50,
  projected: 0,
  isQuantified: true,
  daysOverdue: 1,
  dueDate: '2025-03-05',
  source: 'RULE',
  reason: 'Late fee of ₹50 a day.',
});

const penaltyPage = ({ params }: { params: URLSearchParams }) =>
  envelope({
    data: [penaltyOf(`T-${params.get('page')}`)],
    meta: { total: 2, hasMore: params.get('page') === '1' },
  });

test('penalties are explained page by page, and a failure can be retried', async () => {
  await openDashboard(['*'], { 'GET /firms/dashboard/penalty-breakdown': refuse(500) });
  await userEvent.click(screen.getByRole('button', { name: /Penalty at Risk/ }));
  const retry = await screen.findByRole('button', { name: 'Retry' });
  fakeBackend({ 'GET /firms/dashboard/penalty-breakdown': penaltyPage });
  await userEvent.click(retry);
  await userEvent.click(await screen.findByRole('button', { name: 'Load more' }));
  await screen.findByText('All 2 tasks shown');

  await userEvent.click(screen.getAllByRole('button', { name: 'Why' })[1]!);
  screen.getByText(/Late fee of ₹50 a day/);
  await userEvent.click(screen.getByRole('button', { name: 'Open task T-2' }));
  await waitFor(() => expect(document.body.textContent).toContain('At /task-triage/T-2'));
});
