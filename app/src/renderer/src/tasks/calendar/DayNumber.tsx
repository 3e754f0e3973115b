import type { Dayjs } from 'dayjs';
import { todayDate } from '../../formatters/dates.ts';
import { dayKey } from './calendarDays.ts';

/** Today stands on a filled circle. */
export const DayNumber = ({ day, isDimmed = false }: { day: Dayjs; isDimmed?: boolean }) => {
  const isToday = dayKey(day) === todayDate();
  const look = isToday ? 'bg-primary-600 text-white' : isDimmed ? 'text-neutral-500' : 'text-neutral-700';
  return (
    <span
      aria-current={isToday ? 'date' : undefined}
      className={`inline-flex size-6 shrink-0 items-center justify-center rounded-full text-xs font-semibold ${look}`}
    >
      {day.date()}
    </span>
  );
};
