import type { TaskDetail } from '../taskRecords.ts';
import { TASK_STATUS } from '../taskStatus.ts';
import { historyDate } from './historyText.ts';

/** What a person reads in the assistant in place of a whole brief. */
export const buildBriefSummary = ({ taskNumber, title, client, status, dueDate }: TaskDetail): string =>
  [
    'Explain this task',
    joined(taskNumber, title),
    joined(
      client !== '-' && `Client: ${client}`,
      `Status: ${TASK_STATUS[status].label}`,
      dueDate && `Due: ${historyDate(dueDate)}`,
    ),
  ]
    .filter(Boolean)
    .join('\n');

const joined = (...facts: (string | false | null | undefined)[]) => facts.filter(Boolean).join(' · ');
