import type { Dayjs } from 'dayjs';
import { todayDate } from '../../formatters/dates.ts';
import { dayKey, type TasksByDay, WEEKDAYS, weeksOfMonth } from './calendarDays.ts';

type Props = { day: Dayjs; tasks: TasksByDay; onOpenDay: (day: Dayjs) => void };

const dayLook = (key: string, tasks: TasksByDay) => {
  if (key === todayDate()) return 'bg-primary-600 font-semibold text-white';
  if (tasks.has(key)) return 'bg-primary-100 font-semibold text-primary-800';
  return 'text-neutral-600 hover:bg-neutral-50';
};

/** Days with tasks are tinted; a click opens the day. */
export const YearView = ({ day, tasks, onOpenDay }: Props) => (
  <div className="grid gap-4 p-4 md:grid-cols-2 xl:grid-cols-3">
    {Array.from({ length: 12 }, (_, index) => day.startOf('year').add(index, 'month')).map(month => (
      <section key={month.month()} className="rounded-lg border p-3">
        <h3 className="m-0 mb-2 text-sm font-semibold text-neutral-900">{month.format('MMMM')}</h3>
        <div className="grid grid-cols-7 justify-items-center gap-y-0.5 text-xs">
          {WEEKDAYS.map(name => (
            <span key={name} className="py-1 font-semibold text-neutral-500">
              {name[0]}
            </span>
          ))}
          {weeksOfMonth(month)
            .flat()
            .map(date => {
              const key = dayKey(date);
              if (!date.isSame(month, 'month')) return <span key={key} className="size-7" />;
              return (
                <button
                  key={key}
                  type="button"
                  aria-label={date.format('MMMM D')}
                  onClick={() => onOpenDay(date)}
                  className={`size-7 cursor-pointer rounded-full focus-visible:outline-2 focus-visible:outline-primary-600 ${dayLook(key, tasks)}`}
                >
                  {date.date()}
                </button>
              );
            })}
        </div>
      </section>
    ))}
  </div>
);
