import type { AttendanceStatus, RecordAttendanceBody } from '@morvela/contract/attendance';
import { z } from 'zod';
import { isFutureDayKey } from '../dayKeys.ts';
import { localDateTimeToIso } from '../firmClock.ts';
import { isoToTimeOfDay } from '../formats.ts';

/** The day that is written by hand, as it stands. */
export type AttendanceRecordTarget = {
  userId: string;
  userName?: string;
  date: string;
  checkInAt?: string;
  checkOutAt?: string;
  breakMinutes?: number;
  status?: AttendanceStatus;
  isStatusChosen?: boolean;
};

/** What can be said of a day by hand. All others follow from the times. */
export const CHOSEN_STATUSES = ['PRESENT', 'WORK_FROM_HOME', 'FIELD_WORK', 'HALF_DAY', 'ABSENT'] as const;

const MAX_BREAK_MINUTES = 480;

export const attendanceRecordSchema = z
  .object({
    date: z
      .string()
      .min(1, 'Choose the date to edit')
      .refine(day => !isFutureDayKey(day), 'Attendance cannot be recorded for a future date.'),
    checkInTime: z.string(),
    checkOutTime: z.string(),
    status: z.enum(CHOSEN_STATUSES).nullable(),
    breakMinutes: z
      .number('Break minutes must be a whole number of minutes')
      .refine(Number.isInteger, 'Break minutes must be a whole number')
      .min(0, 'Break minutes cannot be negative')
      .max(MAX_BREAK_MINUTES, `Break cannot exceed ${MAX_BREAK_MINUTES} minutes`)
      .nullable(),
    reason: z
      .string()
      .trim()
      .min(1, 'A reason is required — this write is audited')
      .max(1000, 'Keep the reason under 1000 characters'),
  })
  .refine(({ checkInTime, checkOutTime }) => !checkInTime || !checkOutTime || checkInTime < checkOutTime, {
    path: ['checkOutTime'],
    error: 'Check-out must be after check-in',
  });
export type AttendanceRecordForm = z.infer<typeof attendanceRecordSchema>;

export const toRecordForm = (target: AttendanceRecordTarget): AttendanceRecordForm => ({
  date: target.date,
  checkInTime: isoToTimeOfDay(target.checkInAt),
  checkOutTime: isoToTimeOfDay(target.checkOutAt),
  // What followed from the times, such as an absence, must not stay after they are put right.
  status: (target.isStatusChosen && CHOSEN_STATUSES.find(status => status === target.status)) || null,
  breakMinutes: target.breakMinutes ?? null,
  reason: '',
});

export const toRecordBody = (userId: string, form: AttendanceRecordForm): RecordAttendanceBody => {
  const momentOf = (time: string) => (time ? localDateTimeToIso(`${form.date}T${time}`) : undefined);
  return {
    userId,
    date: form.date,
    checkInAt: momentOf(form.checkInTime),
    checkOutAt: momentOf(form.checkOutTime),
    status: form.status ?? undefined,
    breakMinutes: form.breakMinutes ?? undefined,
    reason: form.reason,
  };
};
