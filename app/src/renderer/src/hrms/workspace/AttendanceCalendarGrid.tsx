import {
  ATTENDANCE_STATUS_LABELS,
  type AttendanceCalendar,
  type AttendanceCalendarDay,
  type AttendanceStatus,
} from '@morvela/contract/attendance';
import { shiftMonth, weekdayOf } from '@morvela/contract/dayKeys';
import { Button, cn, ErrorState, Spinner } from '@morvela/ui';
import { ChevronLeft, ChevronRight } from 'lucide-react';
import type { ReactNode } from 'react';
import { TipArea } from '../../widgets/TipArea.tsx';
import { isFutureDayKey, monthKey } from '../dayKeys.ts';
import { formatDayKey, formatMinutes, formatTime, MONTH_NAMES, WEEKDAY_SHORT } from '../formats.ts';

const AMBER = 'border-amber-200 bg-amber-50 text-amber-800';
const SKY = 'border-sky-200 bg-sky-50 text-sky-800';

const CELL_TONE: Record<AttendanceStatus, string> = {
  PRESENT: 'border-green-200 bg-green-50 text-green-800',
  LATE: AMBER,
  ABSENT: 'border-red-200 bg-red-100 text-red-800',
  HALF_DAY: 'border-amber-100 bg-amber-50/50 text-amber-800',
  LEAVE: 'border-indigo-200 bg-indigo-50 text-indigo-800',
  HOLIDAY: 'border-neutral-100 bg-neutral-50 text-neutral-600',
  WEEKLY_OFF: 'border-neutral-100/50 bg-surface-page text-neutral-500',
  WORK_FROM_HOME: SKY,
  FIELD_WORK: SKY,
  MISSING_CHECK_IN: 'border-red-100 bg-red-50 text-red-700',
  MISSING_CHECK_OUT: AMBER,
};

type Props = {
  /** "2027-03" */
  month: string;
  /** Missing while it loads, and where it couldn't be had. */
  calendar?: AttendanceCalendar;
  isLoading: boolean;
  onRetry: () => void;
  onMonthChange: (month: string) => void;
  /** What a click on a day that has come does. */
  onDayClick?: (day: AttendanceCalendarDay) => void;
  /** Stands at the far end of the month's line. */
  actions?: ReactNode;
};

/** A month of the user's own attendance, day by day. */
export const AttendanceCalendarGrid = ({
  month,
  calendar,
  isLoading,
  onRetry,
  onMonthChange,
  onDayClick,
  actions,
}: Props) => (
  <section className="rounded-lg border bg-surface-card p-4">
    <header className="mb-4 flex flex-wrap items-center gap-x-3 gap-y-2">
      <div className="flex items-center gap-1">
        <Button
          variant="text"
          size="small"
          aria-label="Previous month"
          icon={<ChevronLeft size={16} />}
          onClick={() => onMonthChange(shiftMonth(month, -1))}
        />
        <h2 aria-live="polite" className="m-0 min-w-36 text-center text-md font-semibold text-neutral-900">
          {MONTH_NAMES[Number(month.slice(5)) - 1]} {month.slice(0, 4)}
        </h2>
        <Button
          variant="text"
          size="small"
          aria-label="Next month"
          icon={<ChevronRight size={16} />}
          onClick={() => onMonthChange(shiftMonth(month, 1))}
        />
        {month !== monthKey() && (
          <Button size="small" onClick={() => onMonthChange(monthKey())}>
            Today
          </Button>
        )}
      </div>
      {calendar && <Totals calendar={calendar} />}
      <div className="ml-auto flex flex-wrap items-center gap-2">{actions}</div>
    </header>
    {calendar ? (
      <>
        <Days days={calendar.days} onDayClick={onDayClick} />
        <Summary summary={calendar.summary} />
      </>
    ) : (
      <div className="grid h-75 place-items-center">
        {isLoading ? (
          <Spinner />
        ) : (
          <ErrorState title="Your attendance could not be loaded" onRetry={onRetry} />
        )}
      </div>
    )}
  </section>
);

const Totals = ({ calendar }: { calendar: AttendanceCalendar }) => {
  const { totalWorkedMinutes, totalBreakMinutes, totalOvertimeMinutes } = calendar;
  const measured = calendar.totalActiveMinutes + calendar.totalIdleMinutes;
  return (
    <p className="m-0 text-[13px] text-neutral-600 [&_strong]:font-semibold [&_strong]:text-neutral-900">
      Total worked: <strong>{formatMinutes(totalWorkedMinutes)}</strong>
      {totalBreakMinutes > 0 && ` · Break: ${formatMinutes(totalBreakMinutes)}`}
      {totalOvertimeMinutes > 0 && ` · Overtime: ${formatMinutes(totalOvertimeMinutes)}`}
      {measured > 0 && ` · Active: ${Math.round((calendar.totalActiveMinutes / measured) * 100)}%`}
    </p>
  );
};

type DaysProps = { days: AttendanceCalendarDay[]; onDayClick: Props['onDayClick'] };

const Days = ({ days, onDayClick }: DaysProps) => {
  const [first] = days;
  return (
    <TipArea placement="top" className="grid grid-cols-7 gap-1.5">
      {WEEKDAY_SHORT.map(name => (
        <div key={name} className="text-center text-xs font-semibold text-neutral-500">
          {name}
        </div>
      ))}
      {days.map(day => {
        const isActionable = onDayClick !== undefined && !isFutureDayKey(day.date);
        const tip = tooltipFor(day);
        return (
          // A disabled button hears of no pointer.
          <div
            key={day.date}
            data-tip={tip}
            style={day === first ? { gridColumnStart: weekdayOf(day.date) + 1 } : undefined}
          >
            <button
              type="button"
              disabled={!isActionable}
              aria-label={`${formatDayKey(day.date)}: ${tip}`}
              onClick={() => onDayClick?.(day)}
              className={cn(
                'flex h-full min-h-16 w-full flex-col rounded-md border px-2 py-1 text-left text-xs disabled:pointer-events-none',
                'focus-visible:outline-2 focus-visible:outline-primary-600',
                isActionable && 'cursor-pointer hover:brightness-95',
                day.status ? CELL_TONE[day.status] : 'bg-surface-card text-neutral-600',
              )}
            >
              <span className="text-[13px] font-semibold">{Number(day.date.slice(8, 10))}</span>
              <span className="line-clamp-2 leading-4 wrap-anywhere">
                {day.holidayName ?? day.leaveTypeName ?? (day.status && ATTENDANCE_STATUS_LABELS[day.status])}
              </span>
              <span className="mt-auto tabular-nums">{day.workedDuration}</span>
            </button>
          </div>
        );
      })}
    </TipArea>
  );
};

/** "Present · In 09:12 · Out 18:40 · 9h 28m" */
const tooltipFor = (day: AttendanceCalendarDay) =>
  [
    day.status ? ATTENDANCE_STATUS_LABELS[day.status] : 'No record',
    day.checkInAt && `In ${formatTime(day.checkInAt)}`,
    day.checkOutAt && `Out ${formatTime(day.checkOutAt)}`,
    day.workedDuration,
    day.holidayName,
    day.leaveTypeName,
  ]
    .filter(Boolean)
    .join(' · ');

const Summary = ({ summary }: Pick<AttendanceCalendar, 'summary'>) => {
  const counts = (Object.entries(summary) as [AttendanceStatus, number][])
    .filter(([, count]) => count > 0)
    .toSorted(([, one], [, other]) => other - one);
  if (counts.length === 0) return null;
  return (
    <ul className="m-0 mt-4 flex list-none flex-wrap gap-x-4 gap-y-1 p-0 text-[13px] text-neutral-600">
      {counts.map(([status, count]) => (
        <li key={status}>
          {ATTENDANCE_STATUS_LABELS[status]}: <strong className="text-neutral-900">{count}</strong>
        </li>
      ))}
    </ul>
  );
};
