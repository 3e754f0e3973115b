import type { Dayjs } from 'dayjs';
import { dayKey, type TasksByDay } from './calendarDays.ts';
import { TaskChip } from './TaskChip.tsx';

export const DayView = ({ day, tasks }: { day: Dayjs; tasks: TasksByDay }) => {
  const due = tasks.get(dayKey(day)) ?? [];
  return (
    <section className="flex h-full min-h-0 flex-col">
      <h3 className="m-0 border-b px-4 py-3 text-sm font-semibold text-neutral-900">
        {day.format('dddd, MMMM D')}
      </h3>
      {due.length === 0 ? (
        <p className="m-auto text-[13px] text-neutral-500">No tasks for this day</p>
      ) : (
        <ul className="m-0 flex min-h-0 list-none flex-col gap-1.5 overflow-y-auto p-4">
          {due.map(task => (
            <li key={task.id}>
              <TaskChip task={task} />
            </li>
          ))}
        </ul>
      )}
    </section>
  );
};
