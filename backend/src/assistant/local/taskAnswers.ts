import type { TaskDto } from '@morvela/contract/tasks';
import { addDays } from '../../firms/today.ts';
import type { Answerer } from './answerLocally.ts';
import { readTasks, type Said } from './said.ts';
import { bullets, count, dayOf, inWords, paragraphs, taskLine } from './wording.ts';

const OPEN = 'status=PENDING&status=IN_PROGRESS&status=REVIEW';

export const answerAboutTasks: Answerer = said => {
  const { question } = said;
  if (/\bcritical|\burgent/i.test(question)) return criticalTasks(said);
  if (/deadline|due (soon|today|tomorrow|this|next)|\boverdue/i.test(question)) return deadlines(said);
  if (/task.*status|status.*task|how many/i.test(question)) return taskStatus(said);
  return undefined;
};

const criticalTasks = (said: Said) => {
  const { data, meta } = readTasks(said, `priority=CRITICAL&${OPEN}&sortBy=dueDate&limit=10`);
  if (meta.total === 0) return 'No open task is marked as critical.';
  return paragraphs(
    `${count(meta.total, 'open task is', 'open tasks are')} critical:`,
    list(said, data, meta.total),
  );
};

const list = ({ today }: Said, tasks: TaskDto[], total: number) =>
  bullets([
    ...tasks.map(task => taskLine(task, today)),
    ...(total > tasks.length ? [`and ${count(total - tasks.length, 'more', 'more')}`] : []),
  ]);

const taskStatus = (said: Said) => {
  const total = (query: string) => readTasks(said, `${query}&limit=1`).meta.total;
  const [pending, started, drafts] = [
    total('status=PENDING'),
    total('status=IN_PROGRESS'),
    total('status=REVIEW'),
  ];
  const [overdue, done] = [total('overdue=true'), total('status=COMPLETED')];
  return paragraphs(
    `You have ${count(pending + started + drafts, 'open task')} in view, **${overdue} of them overdue**:`,
    `| Status | Tasks |\n|---|---|\n| Not started | ${pending} |\n| In progress | ${started} |\n| Draft ready | ${drafts} |`,
    `${count(done, 'task is', 'tasks are')} done and can be closed.`,
  );
};

const deadlines = (said: Said) => {
  const { today } = said;
  const { data } = readTasks(said, `${OPEN}&sortBy=dueDate&limit=50`);
  const week = addDays(today, 7);
  const dated = data.flatMap(task => (dayOf(task) ? [{ task, day: dayOf(task) ?? '' }] : []));
  const part = (title: string, isIn: (day: string) => boolean) => {
    const tasks = dated.filter(({ day }) => isIn(day)).map(({ task }) => task);
    return tasks.length > 0 && `**${title}**\n\n${list(said, tasks.slice(0, 8), tasks.length)}`;
  };
  const parts = [
    part('Overdue', day => day < today),
    part('Today', day => day === today),
    part(`Until ${inWords(week)}`, day => day > today && day <= week),
  ];
  if (parts.some(Boolean)) return paragraphs(...parts);
  const next = dated[0];
  return next
    ? `Nothing is due in the next seven days. The next deadline is ${taskLine(next.task, today)}.`
    : 'No open task has a due date.';
};
