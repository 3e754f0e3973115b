import type { CorrectionReason, CreateCorrectionBody } from '@morvela/contract/attendance';
import { z } from 'zod';
import { isFutureDayKey } from '../dayKeys.ts';
import { localDateTimeToIso } from '../firmClock.ts';

/** Times are "HH:mm" on the day to correct; whatever is empty isn't asked for. */
export const correctionSchema = z
  .object({
    date: z.string().min(1, 'Choose the date to correct'),
    checkIn: z.string(),
    checkOut: z.string(),
    status: z.string(),
    reasonCategory: z.string(),
    reason: z
      .string()
      .trim()
      .min(50, 'Explanation must be at least 50 characters')
      .max(1000, 'Explanation must be 1000 characters or fewer'),
  })
  .refine(({ date }) => !isFutureDayKey(date), {
    path: ['date'],
    error: 'Attendance correction cannot be requested for a future date.',
  })
  .refine(({ checkIn, checkOut, status }) => checkIn || checkOut || status, {
    path: ['checkIn'],
    error: 'Request at least one change: a check-in time, a check-out time or a status',
  })
  .refine(({ checkIn, checkOut }) => !checkIn || !checkOut || checkIn < checkOut, {
    path: ['checkOut'],
    error: 'Check-out must be after check-in',
  });
type CorrectionValues = z.infer<typeof correctionSchema>;

export const toCorrection = (values: CorrectionValues): CreateCorrectionBody => {
  const momentOf = (time: string) => (time ? localDateTimeToIso(`${values.date}T${time}`) : undefined);
  return {
    date: values.date,
    requestedCheckInAt: momentOf(values.checkIn),
    requestedCheckOutAt: momentOf(values.checkOut),
    requestedStatus: (values.status || undefined) as CreateCorrectionBody['requestedStatus'],
    reasonCategory: (values.reasonCategory || undefined) as CorrectionReason | undefined,
    reason: values.reason,
  };
};
