import { TASK_CATEGORIES, type TaskDto } from '@morvela/contract/tasks';
import type { Question } from './question.ts';
import { findRules, findTask, readClient, readTask, type Said, searchPeople } from './said.ts';
import { readDaysLate } from './lawAnswers.ts';
import { BY_DAY, findTasks } from './taskSearch.ts';
import { costSoFar, findRuleOf } from './taskGuide.ts';
import { bullets, isFinished, paragraphs, plain, taskLine, withReplies } from './wording.ts';

const notSeen = (number: string) => `I find no task **${number}** among those that you can see.`;

export const describeTasks = (said: Said, { tasks }: Question) =>
  paragraphs(
    ...tasks.map(number => {
      const task = findTask(said, number);
      return task ? describe(said, readTask(said, task.id)) : notSeen(number);
    }),
  );

const describe = (said: Said, task: TaskDto) => {
  const latestComment = task.comments?.at(-1)?.content;
  return withReplies(
    paragraphs(
      taskLine(task, said.today),
      bullets([
        `Status: ${STATUS_NAMES[task.status ?? ''] ?? task.status}`,
        task.priority && `Priority: ${task.priority.toLowerCase()}`,
        task.description && `Why: ${shorten(task.description)}`,
        task.isUdinApplicable && `UDIN: ${task.udinNumber ?? 'needed, not there yet'}`,
        task.attachments?.length &&
          `Files: ${task.attachments.map(({ fileName }) => plain(fileName)).join(', ')}`,
        reviewerOf(said, task),
        latestComment && `Latest comment: ${shorten(latestComment)}`,
      ]),
      !isFinished(task) && costOf(said, task),
    ),
    ...(task.clientName ? [['More on the client', task.clientName] as [string, string]] : []),
  );
};

const reviewerOf = (said: Said, { reportedToUserId }: TaskDto) => {
  const reviewer = searchPeople(said, '').data.find(({ userId }) => userId === reportedToUserId);
  return reviewer && `Reviewed by: ${plain(reviewer.name)}`;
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

const ruleOf = (said: Said, { title, category, clientId }: TaskDto) => {
  const isTax = category !== 'NOTICE' && category !== 'OTHER';
  const tax_type = isTax ? TASK_CATEGORIES.find(code => code === category) : undefined;
  const [rule] = findRules(said, title, { tax_type, period: title });
  // Some filings are due on another day for a company.
  if (!rule || rule.due_day || !clientId) return rule;
  return findRules(said, title, { tax_type, period: title, taxpayer: readClient(said, clientId).type })[0];
};

const costOf = (said: Said, task: TaskDto) => {
  const rule = ruleOf(said, task);
  return rule && costSoFar(rule);
};

const MOST_LATE = 5;

/** What the overdue tasks of a client cost. */
export const showClientCosts = (said: Said, question: Question) => {
  const { clients, filings, text } = question;
  // Whoever names the delay asks about the law.
  if (filings && readDaysLate(text)) return undefined;
  const filter = clients.map(({ id }) => `&clientId=${id}`).join('');
  const late = findTasks(said, `${BY_DAY}&overdue=true${filter}`, { ...question, unknown: [] });
  if (late.total === 0)
    return filings ? undefined : 'No task of this client is overdue, as far as you can see.';
  const tasks = late.tasks.slice(0, MOST_LATE).flatMap(({ taskNumber }) => taskNumber ?? []);
  return paragraphs(
    showTaskCosts(said, { ...question, tasks }),
    late.total > tasks.length && `${late.total - tasks.length} more are overdue.`,
  );
};

/** What the delay of a task costs. */
export const showTaskCosts = (said: Said, { tasks, brief }: Question) =>
  paragraphs(
    ...tasks.map(number => {
      const task = findTask(said, number);
      const known = brief?.number === number ? brief : undefined;
      if (!task && !known) return notSeen(number);
      const rule = task ? ruleOf(said, task) : known && findRuleOf(said, known);
      const name = task ? taskLine(task, said.today) : `**${number}** ${plain(known?.title)}`;
      if (!rule)
        return `${name}\n\nThe rule base has nothing on this kind of work, so I can’t tell what a delay costs.`;
      return paragraphs(
        name,
        task && isFinished(task)
          ? 'It is done.'
          : (costSoFar(rule) ?? 'Its title names no period, so I can’t tell its legal due day.'),
        bullets([`Rule: ${rule.if_late}`, `Law: ${rule.provision}`]),
      );
    }),
  );
