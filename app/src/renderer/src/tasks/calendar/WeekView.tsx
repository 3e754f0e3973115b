import type { Dayjs } from 'dayjs';
import { dayKey, type TasksByDay, WEEKDAYS, weekOf } from './calendarDays.ts';
import { DayNumber } from './DayNumber.tsx';
import { TaskChip } from './TaskChip.tsx';

export const WeekView = ({ day, tasks }: { day: Dayjs; tasks: TasksByDay }) => (
  <div className="grid h-full min-h-60 min-w-[700px] grid-cols-7 divide-x">
    {weekOf(day).map((date, index) => (
      <section key={dayKey(date)} className="flex min-h-0 min-w-0 flex-col">
        <h3 className="m-0 flex items-center justify-center gap-1.5 border-b bg-surface-page py-2 text-xs font-semibold text-neutral-500">
          {WEEKDAYS[index]}
          <DayNumber day={date} />
        </h3>
        <div className="flex min-h-0 flex-1 flex-col gap-1 overflow-y-auto p-1.5">
          {tasks.get(dayKey(date))?.map(task => (
            <TaskChip key={task.id} task={task} />
          ))}
        </div>
      </section>
    ))}
  </div>
);
