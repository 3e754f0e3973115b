import type { TaskDto, TaskStatus } from '@morvela/contract/tasks';
import { addDays } from '../../firms/today.ts';

/** "5 Jan 2027" */
export const inWords = (day: string) =>
  new Date(day).toLocaleDateString('en-GB', {
    day: 'numeric',
    month: 'short',
    year: 'numeric',
    timeZone: 'UTC',
  });

export const count = (number: number, one: string, many = `${one}s`) =>
  `${number.toLocaleString('en-IN')} ${number === 1 ? one : many}`;

export const rupees = (amount: number) => `₹${amount.toLocaleString('en-IN')}`;

export const bullets = (lines: string[]) => lines.map(line => `- ${line}`).join('\n');

/** Leaves out what is empty. */
export const paragraphs = (...parts: (string | false | undefined)[]) => parts.filter(Boolean).join('\n\n');

/** For text of others that goes into markdown: it stays what it says. */
export const plain = (text: string) => text.replaceAll(/[\\`*_[\]<>|~#]/g, String.raw`\$&`);

export const STATUS_NAMES: Record<TaskStatus, string> = {
  PENDING: 'Not started',
  IN_PROGRESS: 'In progress',
  REVIEW: 'Draft ready',
  COMPLETED: 'Done',
  CLOSED: 'Closed',
  NOT_A_TASK: 'Not a task',
};

export const dayOf = ({ dueDate }: TaskDto) => dueDate?.slice(0, 10);

export const daysBetween = (from: string, to: string) => (Date.parse(to) - Date.parse(from)) / 86_400_000;

/** "3 days overdue", "due today", "due 12 Jan 2027" */
export const dueInWords = (task: TaskDto, today: string) => {
  const day = dayOf(task);
  if (!day) return 'no due date';
  if (day < today) return `**${count(daysBetween(day, today), 'day')} overdue**`;
  if (day === today) return '**due today**';
  return day === addDays(today, 1) ? 'due tomorrow' : `due ${inWords(day)}`;
};

export const taskLine = (task: TaskDto, today: string) =>
  [
    `**${task.taskNumber}** ${plain(task.title ?? '')}`,
    task.clientName && plain(task.clientName),
    dueInWords(task, today),
    task.assignedUser?.name ?? 'nobody assigned',
  ]
    .filter(Boolean)
    .join(' · ');
