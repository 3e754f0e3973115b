import { z } from 'zod';

/** A firm's HR settings, always saved whole. */
export const hrmsSettingsBody = z.object({
  /** While off, nobody checks in or is asked to, and no attendance or leave can be recorded. */
  hrmsEnabled: z.boolean(),
  /** An employee's id is this prefix, a dash and a number of at least four digits. */
  employeePrefix: z.string().trim().min(1, 'Enter an employee ID prefix.').max(20),
  attendanceSelfServiceEnabled: z.boolean(),
  attendanceGeolocationEnabled: z.boolean(),
  attendanceCorrectionWindowDays: z.int().min(0).max(365),
  activityTrackingEnabled: z.boolean(),
  activityIdleThresholdSeconds: z.literal([120, 300, 600, 900]),
  /** 1 is January. */
  leaveYearStartMonth: z.int().min(1).max(12),
  allowSelfLeaveApproval: z.boolean(),
});
export type HrmsSettingsBody = z.infer<typeof hrmsSettingsBody>;

export type HrmsSettings = HrmsSettingsBody & { employeeLastNumber: number };
