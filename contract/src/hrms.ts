export type HrmsSettings = {
  /** While off, nobody checks in or is asked to, and no attendance or leave can be recorded. */
  hrmsEnabled: boolean;
  /** An employee's id is this prefix, a dash and a number of at least four digits. */
  employeePrefix: string;
  employeeLastNumber: number;
  attendanceSelfServiceEnabled: boolean;
  attendanceGeolocationEnabled: boolean;
  attendanceCorrectionWindowDays: number;
  activityTrackingEnabled: boolean;
  activityIdleThresholdSeconds: 120 | 300 | 600 | 900;
  /** 1 is January. */
  leaveYearStartMonth: number;
  allowSelfLeaveApproval: boolean;
};
