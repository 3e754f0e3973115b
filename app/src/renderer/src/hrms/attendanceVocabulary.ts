import type { ApprovalStatus, AttendanceStatus, CheckInBody } from '@morvela/contract/attendance';
import type { StatusTone } from '@morvela/ui';

export const ATTENDANCE_STATUS_INTENT: Record<AttendanceStatus, StatusTone> = {
  PRESENT: 'success',
  LATE: 'warning',
  ABSENT: 'danger',
  HALF_DAY: 'warning',
  LEAVE: 'indigo',
  HOLIDAY: 'neutral',
  WEEKLY_OFF: 'neutral',
  WORK_FROM_HOME: 'primary',
  FIELD_WORK: 'primary',
  MISSING_CHECK_IN: 'danger',
  MISSING_CHECK_OUT: 'warning',
};

/** Where somebody works today. The office is declared by declaring nothing. */
export type WorkMode = 'OFFICE' | NonNullable<CheckInBody['declaredStatus']>;

export const MODE_OPTIONS: { value: WorkMode; label: string }[] = [
  { value: 'OFFICE', label: 'Working from office' },
  { value: 'WORK_FROM_HOME', label: 'Working from home' },
  { value: 'FIELD_WORK', label: 'Field work' },
];

export const APPROVAL_STATUS_INTENT: Record<ApprovalStatus, StatusTone> = {
  PENDING: 'warning',
  APPROVED: 'success',
  REJECTED: 'danger',
  CANCELLED: 'neutral',
};

/** The filters of the correction queue; "ALL" asks for no status. */
export const CORRECTION_FILTERS = ['PENDING', 'APPROVED', 'REJECTED', 'CANCELLED', 'ALL'] as const;
export type CorrectionFilter = (typeof CORRECTION_FILTERS)[number];

/** Each filter's name within `attendance.corrections.filter` of the texts. */
export const CORRECTION_FILTER_KEYS = {
  PENDING: 'pending',
  APPROVED: 'approved',
  REJECTED: 'rejected',
  CANCELLED: 'cancelled',
  ALL: 'all',
} as const satisfies Record<CorrectionFilter, string>;
