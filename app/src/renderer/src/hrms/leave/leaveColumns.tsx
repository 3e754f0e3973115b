import type { LeaveCalendarEntry, LeaveRequest } from '@morvela/contract/leave';
import { StatusPill } from '@morvela/ui';
import { formatDayKey } from '../formats.ts';
import { EmployeeCell } from '../kit/EmployeeCell.tsx';
import { LeaveTypeCell } from '../kit/LeaveTypeCell.tsx';
import { LEAVE_STATUS_INTENT, LEAVE_STATUS_LABELS, leaveDaysText } from '../leaveVocabulary.ts';

/** What a request has in common with a leave in the calendar. */
type Leave = Pick<
  LeaveRequest | LeaveCalendarEntry,
  'userName' | 'departmentName' | 'leaveTypeName' | 'leaveTypeColor' | 'startDate' | 'endDate'
>;

const datesOf = ({ startDate, endDate }: Leave) =>
  [...new Set([startDate, endDate])].map(formatDayKey).join(' → ');

/** Whose leave, of which kind and when: the first columns of every list of leave. */
export const leaveColumns = [
  {
    title: 'Employee',
    key: 'employee',
    render: (_: unknown, { userName, departmentName }: Leave) => (
      <EmployeeCell name={userName} subtitle={departmentName} />
    ),
  },
  {
    title: 'Leave type',
    key: 'leaveType',
    render: (_: unknown, { leaveTypeName, leaveTypeColor }: Leave) => (
      <LeaveTypeCell name={leaveTypeName} colorHex={leaveTypeColor} />
    ),
  },
  {
    title: 'Dates',
    key: 'dates',
    // In a narrow window the last day stands below the first, so that there is room for what follows.
    render: (_: unknown, leave: Leave) => (
      <div className="max-w-24 xl:max-w-none xl:whitespace-nowrap">{datesOf(leave)}</div>
    ),
  },
];

export const daysColumn = {
  title: 'Days',
  key: 'days',
  className: 'whitespace-nowrap',
  render: (_: unknown, request: LeaveRequest) => leaveDaysText(request),
};

export const statusColumn = {
  title: 'Status',
  dataIndex: 'status',
  render: (status: LeaveRequest['status']) => (
    <StatusPill status={LEAVE_STATUS_INTENT[status]} size="sm">
      {LEAVE_STATUS_LABELS[status]}
    </StatusPill>
  ),
};
