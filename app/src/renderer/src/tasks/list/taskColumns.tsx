import { AvatarInitials, PriorityDot, SourceChip, StatusPill } from '@morvela/ui';
import { Info } from 'lucide-react';
import type { ReactNode } from 'react';
import { widgetsTexts } from '../../locales/enWidgets.ts';
import { outsourcedLine } from '../../circle/outsourcedTask.ts';
import { DUE_STATE_CLASS } from '../taskDue.ts';
import type { TriageTask } from '../taskRecords.ts';
import { taskStatusDisplay } from '../taskStatus.ts';
import { assignmentReason } from './assignmentReason.ts';
import { CircleSourceChip } from './CircleSourceChip.tsx';

type CellProps = { task: TriageTask };

/** The row opens the task at a click anywhere; the title is a button for the keyboard. */
const TitleCell = ({ task }: CellProps) => (
  <>
    <div className="flex flex-wrap items-center gap-x-1.5 gap-y-1">
      <button
        type="button"
        data-tip={task.title}
        className="block max-w-full cursor-pointer truncate rounded text-left font-semibold text-neutral-900 focus-visible:outline-2 focus-visible:outline-primary-600"
      >
        {task.title}
      </button>
      {task.circle && (
        <StatusPill size="sm" status="purple">
          Outsourced
        </StatusPill>
      )}
      {task.reassignmentRequest?.status === 'PENDING' && (
        <StatusPill size="sm" status="warning">
          Reassignment Requested
        </StatusPill>
      )}
    </div>
    <div className="truncate text-xs text-neutral-500">{task.client}</div>
    {task.circle && <div className="truncate text-xs text-neutral-500">{outsourcedLine(task.circle)}</div>}
  </>
);

const ChargeableCell = ({ task }: CellProps) => {
  const { t } = widgetsTexts;
  const tone = task.chargeable ? 'text-green-700' : 'text-neutral-500';
  return (
    <span className={`inline-flex items-center gap-1.5 text-sm ${tone}`}>
      <span className="size-1.5 shrink-0 rounded-full bg-current" />
      {t(task.chargeable ? 'taskListView.chargeable' : 'taskListView.nonChargeable')}
    </span>
  );
};

const AssigneeCell = ({ task }: CellProps) => {
  const { initials, gradient, name } = task.assignee;
  const reason = assignmentReason(task);
  return (
    <span className="flex items-center gap-2">
      <AvatarInitials initials={initials} gradient={gradient} size={28} />
      <span className="min-w-0 truncate" title={name}>
        {name}
      </span>
      {reason && (
        <button
          type="button"
          data-tip={reason}
          aria-label="Assignment explanation"
          aria-describedby={`reason-${task.id}`}
          onClick={event => event.stopPropagation()}
          className="shrink-0 cursor-help rounded-full text-neutral-400 hover:text-primary-600 focus-visible:outline-2 focus-visible:outline-primary-600"
        >
          <Info size={14} aria-hidden />
          <span id={`reason-${task.id}`} hidden>
            {reason}
          </span>
        </button>
      )}
    </span>
  );
};

const SourceCell = ({ task: { source, sourceType } }: CellProps) =>
  sourceType === 'CIRCLE' || source.label === 'Circle' ? (
    <CircleSourceChip label={source.label} />
  ) : (
    <SourceChip kind={source.kind} label={source.label} />
  );

const StatusCell = ({ task }: CellProps) => {
  const { intent, label } = taskStatusDisplay(task);
  return (
    <StatusPill size="sm" dot status={intent}>
      {label}
    </StatusPill>
  );
};

type TaskColumn = {
  key: 'id' | 'task' | 'category' | 'priority' | 'due' | 'chargeable' | 'source' | 'assignee' | 'status';
  header:
    | 'id'
    | 'task'
    | 'category'
    | 'priority'
    | 'deadline'
    | 'chargeable'
    | 'source'
    | 'assigned'
    | 'status';
  sorts?: boolean;
  /** In pixels. The person sets that of the task column. */
  width?: number;
  cell: (task: TriageTask) => ReactNode;
};

export const TASK_COLUMNS: readonly TaskColumn[] = [
  {
    key: 'id',
    header: 'id',
    sorts: true,
    width: 76,
    cell: task => (
      <span className="inline-block max-w-full truncate rounded bg-neutral-100 px-1 py-0.5 align-middle text-xs font-medium text-neutral-600">
        {task.taskNumber || task.id}
      </span>
    ),
  },
  { key: 'task', header: 'task', sorts: true, cell: task => <TitleCell task={task} /> },
  {
    key: 'category',
    header: 'category',
    sorts: true,
    width: 112,
    cell: task => <span className="text-sm">{task.category}</span>,
  },
  {
    key: 'priority',
    header: 'priority',
    sorts: true,
    width: 98,
    cell: task => <PriorityDot level={task.priority} />,
  },
  {
    key: 'due',
    header: 'deadline',
    sorts: true,
    width: 148,
    cell: task => <span className={`text-sm ${DUE_STATE_CLASS[task.dueState]}`}>{task.due}</span>,
  },
  { key: 'chargeable', header: 'chargeable', width: 116, cell: task => <ChargeableCell task={task} /> },
  { key: 'source', header: 'source', sorts: true, width: 104, cell: task => <SourceCell task={task} /> },
  { key: 'assignee', header: 'assigned', width: 150, cell: task => <AssigneeCell task={task} /> },
  { key: 'status', header: 'status', sorts: true, width: 126, cell: task => <StatusCell task={task} /> },
];
