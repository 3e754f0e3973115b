import type { Dayjs } from 'dayjs';
import { Fragment } from 'react';
import { ClickPopover } from '../../widgets/ClickPopover.tsx';
import type { TriageTask } from '../taskRecords.ts';
import { dayKey, type TasksByDay, WEEKDAYS, weekNumber, weeksOfMonth } from './calendarDays.ts';
import { DayNumber } from './DayNumber.tsx';
import { TaskChip } from './TaskChip.tsx';

const TASKS_SHOWN = 3;

const HEAD_CLASS =
  'sticky top-0 z-1 border-b bg-surface-page py-2 text-center text-xs font-semibold text-neutral-500';

export const MonthView = ({ day, tasks }: { day: Dayjs; tasks: TasksByDay }) => (
  <div className="grid min-h-full min-w-[700px] grid-cols-[50px_repeat(7,minmax(0,1fr))] grid-rows-[auto_repeat(6,minmax(77px,1fr))]">
    <div className={HEAD_CLASS} />
    {WEEKDAYS.map(name => (
      <div key={name} className={HEAD_CLASS}>
        {name}
      </div>
    ))}
    {weeksOfMonth(day).map(week => (
      <Fragment key={dayKey(week[0]!)}>
        <div className="flex justify-center border-b pt-2 text-xs text-neutral-500">
          W{weekNumber(week[0]!)}
        </div>
        {week.map(date => {
          const isOutside = !date.isSame(day, 'month');
          return (
            <div
              key={dayKey(date)}
              className={`flex min-w-0 flex-col gap-1 border-b border-l p-1 ${isOutside ? 'bg-neutral-50' : ''}`}
            >
              <div className="flex justify-end">
                <DayNumber day={date} isDimmed={isOutside} />
              </div>
              <TasksOfDay tasks={tasks.get(dayKey(date)) ?? []} />
            </div>
          );
        })}
      </Fragment>
    ))}
  </div>
);

const TasksOfDay = ({ tasks }: { tasks: TriageTask[] }) => (
  <>
    {tasks.slice(0, TASKS_SHOWN).map(task => (
      <TaskChip key={task.id} task={task} />
    ))}
    {tasks.length > TASKS_SHOWN && (
      <ClickPopover
        placement="bottom"
        content={
          <div className="flex max-h-80 w-[268px] flex-col gap-1 overflow-y-auto">
            {tasks.map(task => (
              <TaskChip key={task.id} task={task} />
            ))}
          </div>
        }
      >
        <button
          type="button"
          className="cursor-pointer rounded px-1 text-left text-xs font-medium text-primary-700 hover:underline focus-visible:outline-2 focus-visible:outline-primary-600"
        >
          +{tasks.length - TASKS_SHOWN} more
        </button>
      </ClickPopover>
    )}
  </>
);
