import { useNavigate } from 'react-router';
import { taskPath } from '../taskPath.ts';
import type { TriageTask } from '../taskRecords.ts';
import { chipClass } from './calendarDays.ts';

export const TaskChip = ({ task }: { task: TriageTask }) => {
  const navigate = useNavigate();
  return (
    <button
      type="button"
      data-tip={`${task.title} - ${task.client}`}
      onClick={() => void navigate(taskPath(task.id))}
      className={`block w-full shrink-0 cursor-pointer truncate rounded border px-1.5 py-0.5 text-left text-xs font-medium hover:brightness-97 focus-visible:outline-2 focus-visible:outline-primary-600 ${chipClass(task.status)}`}
    >
      {task.title}
    </button>
  );
};
