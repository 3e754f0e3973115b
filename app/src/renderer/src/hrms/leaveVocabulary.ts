import type { DayPart, LeaveRequest, LeaveStatus } from '@morvela/contract/leave';
import type { StatusTone } from '@morvela/ui';

export const LEAVE_STATUS_LABELS: Record<LeaveStatus, string> = {
  PENDING: 'Pending',
  PENDING_HR: 'Awaiting HR',
  APPROVED: 'Approved',
  REJECTED: 'Rejected',
  CANCELLED: 'Cancelled',
  CANCELLATION_REQUESTED: 'Cancellation requested',
};

export const LEAVE_STATUS_INTENT: Record<LeaveStatus, StatusTone> = {
  PENDING: 'warning',
  PENDING_HR: 'warning',
  APPROVED: 'success',
  REJECTED: 'danger',
  CANCELLED: 'neutral',
  CANCELLATION_REQUESTED: 'warning',
};

export const DAY_PART_LABELS: Record<DayPart, string> = {
  FULL_DAY: 'Full day',
  FIRST_HALF: 'First half',
  SECOND_HALF: 'Second half',
};

/** "4", "0.5 · First half" */
export const leaveDaysText = ({ totalDays, dayPart }: Pick<LeaveRequest, 'totalDays' | 'dayPart'>) =>
  dayPart === 'FIRST_HALF' || dayPart === 'SECOND_HALF'
    ? `${totalDays} · ${DAY_PART_LABELS[dayPart]}`
    : String(totalDays);

/** Where a leave type has none. */
export const LEAVE_TYPE_COLOR = '#9CA3AF';
