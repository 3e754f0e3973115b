import type { TaskDetail } from '../taskRecords.ts';

/** Says in a dialog which task it is about. */
export const TaskLine = ({ task: { title, taskNumber } }: { task: TaskDetail }) => (
  <p className="text-[13px] wrap-anywhere text-neutral-500">
    {taskNumber ? `${title} · ${taskNumber}` : title}
  </p>
);
