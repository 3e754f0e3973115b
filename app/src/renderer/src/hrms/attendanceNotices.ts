import type { AttendanceToday } from '@morvela/contract/attendance';

type Day = Pick<AttendanceToday, 'attendance' | 'onLeave' | 'holidayName' | 'isWorkingDay'>;

/** Why check-in is not offered, on a day on which it can't be done. */
export const checkInUnavailableReason = ({ attendance, onLeave, holidayName, isWorkingDay }: Day) => {
  if (attendance?.checkInAt) return 'You are already checked in for today.';
  if (onLeave) return `You are on approved ${onLeave} today, so there is nothing to check in to.`;
  if (holidayName) return `Today is ${holidayName}, so there is nothing to check in to.`;
  if (!isWorkingDay) return 'Today is a weekly off on your schedule, so there is nothing to check in to.';
  return 'Self-service attendance is turned off for this firm, so HR records your attendance for you.';
};

export const approvedLeaveNotice = ({ onLeave, attendance }: Pick<Day, 'onLeave' | 'attendance'>) =>
  onLeave
    ? {
        message: `You are on approved ${onLeave} today`,
        description: attendance?.checkInAt
          ? 'You checked in anyway, so the hours are being recorded against today.'
          : 'You can still check in if you end up working — the hours will be recorded.',
      }
    : undefined;
