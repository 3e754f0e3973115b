import type { TaskDto } from '@morvela/contract/tasks';
import { findRules, readTask, readTasks, type Said } from './said.ts';
import {
  bullets,
  dayOf,
  daysBetween,
  isFinished,
  paragraphs,
  plain,
  rupees,
  taskLine,
  withReplies,
} from './wording.ts';

/** For a question that names a task by its number. */
export const answerAboutOneTask = (said: Said) => {
  const digits = /\bT-?(\d+)\b/i.exec(said.question)?.[1];
  if (!digits) return undefined;
  const number = `T-${digits}`;
  const { data } = readTasks(said, `search=${number}&sortBy=taskNumber&limit=100`);
  const found = data.find(({ taskNumber }) => taskNumber === number);
  if (!found) return `I find no task **${number}** among those that you can see.`;
  const task = readTask(said, found.id);
  const latestComment = task.comments?.at(-1)?.content;
  return withReplies(
    paragraphs(
      taskLine(task, said.today),
      bullets([
        `Status: ${STATUS_NAMES[task.status ?? ''] ?? task.status}`,
        task.description && `Why: ${shorten(task.description)}`,
        task.isUdinApplicable && `UDIN: ${task.udinNumber ?? 'needed, not there yet'}`,
        task.attachments?.length &&
          `Files: ${task.attachments.map(({ fileName }) => plain(fileName)).join(', ')}`,
        latestComment && `Latest comment: ${shorten(latestComment)}`,
      ]),
      costOfDelay(said, task),
    ),
    ...(task.clientName ? [[`More on the client`, task.clientName] as [string, string]] : []),
    ['Deadlines'],
  );
};

const STATUS_NAMES: Partial<Record<string, string>> = {
  PENDING: 'not started',
  IN_PROGRESS: 'in progress',
  REVIEW: 'draft ready',
  COMPLETED: 'done',
  CLOSED: 'closed',
  NOT_A_TASK: 'not a task',
};

const shorten = (text: string) => plain(text.length > 240 ? `${text.slice(0, 240)}…` : text);

const costOfDelay = (said: Said, task: TaskDto) => {
  const day = dayOf(task);
  if (!day || day >= said.today || isFinished(task)) return undefined;
  const [rule] = findRules(said, task.title ?? '', { days_late: daysBetween(day, said.today) });
  if (!rule) return undefined;
  const fee = rule.late_fee
    ? `The delay has cost about **${rupees(rule.late_fee)}** so far: `
    : 'The delay costs: ';
  return `${fee}${rule.if_late}.`;
};
