import { refuse } from '../testing/fakeBackend.ts';
import { act, screen } from '@testing-library/react';
import userEvent from '@testing-library/user-event';
import { Link } from 'react-router';
import { afterEach, expect, test } from 'vitest';
import { baseApi } from '../requests/baseApi.ts';
import { store } from '../store/store.ts';
import { HrmsPage } from './HrmsPage.tsx';
import { leaveTab, press, showTab } from './testing/showTab.tsx';

afterEach(leaveTab);

const open = async (
  path: string,
  {
    permissions = ['*'],
    settings = { hrmsEnabled: true },
  }: { permissions?: string[]; settings?: unknown } = {},
) => {
  const page = (
    <>
      <Link to="/hrms?tab=leave">To leave</Link>
      <Link to="/hrms?tab=leave" state={{ tab: 'visitors' }}>
        To visitors
      </Link>
      <Link to="/hrms">To the page</Link>
      <HrmsPage />
    </>
  );
  showTab(page, {
    permissions,
    path,
    answers: { 'GET /hrms/config/settings': settings },
  });
  await act(async () => Promise.all(store.dispatch(baseApi.util.getRunningQueriesThunk())));
};

const activeTab = () => screen.queryByRole('button', { current: true })?.textContent;
const ALL = 'My workspace, Visitors, Employees, Attendance, Leave, Reports, Configuration';
const shownTabs = () =>
  ALL.split(', ')
    .filter(name => screen.queryByRole('button', { name }))
    .join(', ');

const isOff = { settings: { hrmsEnabled: false } };
const onlyView = { permissions: ['hrms:view'] };

test.each<[string, string, Parameters<typeof open>[1], string, string | undefined]>([
  ['a super admin', '/hrms', {}, ALL, 'My workspace'],
  ['an employee', '/hrms?tab=reports', onlyView, 'My workspace', 'My workspace'],
  ['settings that fail', '/hrms', { ...onlyView, settings: refuse(500) }, 'My workspace', 'My workspace'],
  ['HR switched off', '/hrms?tab=leave', isOff, 'Employees, Configuration', 'Employees'],
  ['an employee without HR', '/hrms', { ...onlyView, ...isOff }, '', undefined],
])('%s: the tabs that are there, and the one that opens', async (_case, path, who, tabs, active) => {
  await open(path, who);
  expect([shownTabs(), activeTab()]).toEqual([tabs, active]);
});

test('a link counts for more than the tab that was picked before it', async () => {
  await open('/hrms?tab=leave');
  await press('Attendance');
  expect(activeTab()).toBe('Attendance');
  for (const [link, tab] of [
    ['To leave', 'Leave'],
    ['To visitors', 'Visitors'],
    ['To the page', 'My workspace'],
  ]) {
    // oxlint-disable-next-line no-await-in-loop -- one click after the other
    await userEvent.click(screen.getByText(link ?? ''));
    expect(activeTab()).toBe(tab);
  }
});
