import { refuse, type SentRequest } from '../../testing/fakeBackend.ts';
import { screen, waitFor } from '@testing-library/react';
import { afterEach, expect, test, vi } from 'vitest';
import { saveDownload } from '../../assets/saveDownload.ts';
import { choose, leaveTab, press, showTab } from '../testing/showTab.tsx';
import { humanizeSummaryKey } from './humanizeSummaryKey.ts';
import { ReportsTab } from './ReportsTab.tsx';

vi.mock('../../assets/saveDownload.ts', () => ({ saveDownload: vi.fn<typeof saveDownload>() }));

afterEach(leaveTab);

test.each([
  ['totalEmployees', 'Total employees'],
  ['late_count', 'Late count'],
  ['MISSING_PUNCH', 'Missing punch'],
  ['presentDays2024', 'Present days2024'],
  ['__', '__'],
])('%s reads "%s"', (key, words) => expect(humanizeSummaryKey(key)).toBe(words));

test('a report that was run follows the choices, and is saved as it is on screen', async () => {
  let file: unknown = new Response('<html>', { status: 502 });
  const sent = showTab(<ReportsTab />, {
    permissions: ['hrms:reports:view', 'hrms:reports:export'],
    answers: {
      'GET /hrms/reports/catalog': [
        { key: 'EMPLOYEE_MASTER', label: 'Employee master', group: 'People' },
        { key: 'DAILY_ATTENDANCE', label: 'Daily attendance', group: 'Attendance' },
      ],
      'GET /hrms/config/departments': [{ id: 'd1', name: 'Direct Taxation' }],
      'GET /hrms/reports': ({ params }: SentRequest) => ({
        columns: [{ key: 'n', label: 'Number' }],
        rows: Array.from({ length: 45 }, (_, index) => ({ n: index === 20 ? 0 : `${index + 1}.` })),
        summary: { totalEmployees: params.has('departmentId') ? 12 : 45 },
      }),
      'GET /hrms/reports/export': () => file,
    },
  });
  await screen.findByText('Choose a report and press Run');
  await press('Run report');
  await screen.findByText('20.');
  await press(/Next/);
  await screen.findByText('0');
  await choose('Department', 'Direct Taxation');
  await screen.findByText('12');
  await screen.findByText('Showing 1–20 of 45');
  expect(sent.at(-1)?.params.toString()).toBe('report=EMPLOYEE_MASTER&departmentId=d1');
  await choose('Report', 'Daily attendance');
  await waitFor(() =>
    expect([...(sent.at(-1)?.params.keys() ?? [])]).toEqual(['report', 'from', 'to', 'departmentId']),
  );

  await press('Download CSV');
  await screen.findByText('Export failed (502)');
  file = refuse(403, 'You may not export this report.');
  await press('Download CSV');
  await screen.findByText('You may not export this report.');
  file = new Response('n\n1', { headers: { 'content-disposition': 'attachment; filename="march.csv"' } });
  await press('Download CSV');
  await waitFor(() => expect(vi.mocked(saveDownload).mock.lastCall?.[1]).toBe('march.csv'));
  expect(sent.at(-1)?.params.get('departmentId')).toBe('d1');
});
