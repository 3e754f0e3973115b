import { z } from 'zod';
import { optionalDay } from './query.ts';

/** These are about a range of days, the others about how things stand. */
export const DATE_RANGE_REPORTS = [
  'DAILY_ATTENDANCE',
  'MONTHLY_ATTENDANCE',
  'LATE_ATTENDANCE',
  'ABSENCE',
  'MISSING_PUNCH',
  'ATTENDANCE_CORRECTIONS',
] as const;
export type DateRangeReport = (typeof DATE_RANGE_REPORTS)[number];

export const HR_REPORTS = ['EMPLOYEE_MASTER', 'LEAVE_BALANCE', ...DATE_RANGE_REPORTS] as const;
export type HrReportKey = (typeof HR_REPORTS)[number];

/** The heading under which a report is offered is its group. Groups and reports come in the order to show them in. */
export type ReportCatalogEntry = { key: HrReportKey; label: string; group: string };

export type HrmsReport = {
  columns: { key: string; label: string }[];
  /** By the keys of the columns. */
  rows: Record<string, string | number | null>[];
  summary?: Record<string, string | number>;
};

export const hrmsReportQuery = z.object({
  report: z.enum(HR_REPORTS),
  from: optionalDay,
  to: optionalDay,
  departmentId: z.uuid().optional(),
});
export type HrmsReportQuery = z.infer<typeof hrmsReportQuery>;
