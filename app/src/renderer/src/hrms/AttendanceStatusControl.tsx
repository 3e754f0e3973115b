/** Whether the user is checked in today. */
export const AttendanceStatusControl = () => null;
