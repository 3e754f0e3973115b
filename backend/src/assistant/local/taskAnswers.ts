import type { Client } from '@morvela/contract/clients';
import { addDays } from '../../firms/today.ts';
import { findClient, findColleague } from './names.ts';
import { countByStatus, readTasks, type Said } from './said.ts';
import { count, dayOf, paragraphs, plain, taskLine, taskList, withReplies } from './wording.ts';

export const OPEN = '&status=PENDING&status=IN_PROGRESS&status=REVIEW';

/** What words of a question ask for, as the task list knows it. */
const FILTERS: [words: RegExp, filter: string, name: string][] = [
  [/\bcritical|\burgent/i, '&priority=CRITICAL', 'critical'],
  [/\bhigh[\s-]priority/i, '&priority=HIGH', 'high priority'],
  [/\bGST/i, '&category=GST', 'GST'],
  [/\bTDS\b/i, '&category=TDS', 'TDS'],
  [/\bincome[\s-]tax|\bITR\b/i, '&category=INCOME_TAX', 'income tax'],
  [/\bMCA\b|\bROC\b/i, '&category=MCA', 'MCA'],
  [/\blabour|\bPF\b|\bESI/i, '&category=LABOUR', 'labour'],
  [/\bnotices?\b/i, '&category=NOTICE', 'notices'],
  [/\bnot (yet )?started/i, '&status=PENDING', 'not started'],
  [/\bin progress/i, '&status=IN_PROGRESS', 'in progress'],
  [/\b(draft ready|in review|for review)/i, '&status=REVIEW', 'draft ready'],
];

type Scope = { filter: string; names: string[]; hasStatus: boolean };

const readScope = (said: Said): Scope => {
  const { question, asker } = said;
  const found = FILTERS.filter(([words]) => words.test(question));
  const names = found.map(([, , name]) => name);
  const filter = found.map(([, part]) => part).join('');
  const scope = { filter, names, hasStatus: filter.includes('status=') };
  if (/\b(my|mine|assigned to me)\b/i.test(question))
    return { ...scope, filter: `${filter}&assignedToUserId=${asker.userId}`, names: [...names, 'yours'] };
  const client = findClient(said);
  if (client)
    return { ...scope, filter: `${filter}&clientId=${client.id}`, names: [...names, plain(client.name)] };
  const colleague = findColleague(said);
  if (!colleague) return scope;
  return {
    ...scope,
    filter: `${filter}&assignedToUserId=${colleague.userId}`,
    names: [...names, `with ${colleague.name}`],
  };
};

export const answerAboutTasks = (said: Said) => {
  const { question } = said;
  if (/\b(deadlines?|due|overdue|today|tomorrow|(this|next) (week|month))\b/i.test(question))
    return deadlines(said, readScope(said));
  if (/\bstatus\b|\bhow many\b|\boverview\b|\bworkload\b/i.test(question))
    return taskStatus(said, readScope(said));
  if (/\btasks?\b|\bnotices?\b|\bwork\b|\bto do\b|\bpending\b|\bcritical\b|\burgent\b/i.test(question))
    return openTasks(said, readScope(said));
  return undefined;
};

const inBrackets = ({ names }: Scope) => (names.length > 0 ? ` (${names.join(', ')})` : '');

const openTasks = (said: Said, scope: Scope) => {
  const status = scope.hasStatus ? '' : OPEN;
  const { data, meta } = readTasks(said, `sortBy=dueDate&limit=10${scope.filter}${status}`);
  if (meta.total === 0) return `There is no such open task${inBrackets(scope)}.`;
  return withReplies(
    paragraphs(
      `${count(meta.total, 'open task')}${inBrackets(scope)}, the most pressing first:`,
      taskList(data, meta.total, said.today),
    ),
    ['Deadlines'],
    ['Task status'],
  );
};

const taskStatus = (said: Said, scope: Scope) => {
  const columns = countByStatus(said, scope.filter);
  const overdue = readTasks(said, `overdue=true&limit=1${scope.filter}`).meta.total;
  const rows = Object.values(columns).map(({ title, total }) => `| ${title} | ${total} |`);
  const open = ['PENDING', 'IN_PROGRESS', 'REVIEW'].reduce((sum, key) => sum + (columns[key]?.total ?? 0), 0);
  return withReplies(
    paragraphs(
      `${count(open, 'task is', 'tasks are')} open${inBrackets(scope)}, **${overdue} of them overdue**.`,
      ['| Status | Tasks |', '|---|---|', ...rows].join('\n'),
    ),
    ['Critical tasks'],
    ['Overdue tasks'],
  );
};

const SHOWN = 8;
const PAGE = 50;

const deadlines = (said: Said, { filter, ...scope }: Scope) => {
  const { question, today } = said;
  const late = readTasks(said, `overdue=true&sortBy=dueDate&limit=${SHOWN}${filter}`);
  const [until, span] = readSpan(question, today);
  const coming = /\boverdue\b/i.test(question) ? [] : readComing(said, filter, late.meta.total);
  const inSpan = coming.filter(task => (dayOf(task) ?? '9999') <= until);
  const next = coming.find(task => dayOf(task));
  const names = inBrackets({ filter, ...scope });
  const parts = [
    late.meta.total > 0 && `**Overdue: ${late.meta.total}**${names}`,
    late.meta.total > 0 && taskList(late.data, late.meta.total, today),
    inSpan.length > 0 && `**Due ${span}: ${inSpan.length}**${names}`,
    inSpan.length > 0 && taskList(inSpan.slice(0, SHOWN), inSpan.length, today),
  ];
  if (parts.some(Boolean)) return withReplies(paragraphs(...parts), ['Critical tasks'], ['My tasks']);
  return paragraphs(
    `Nothing is overdue or due ${span}${names}.`,
    next && `The next deadline: ${taskLine(next, today)}`,
  );
};

/** Until when, and how to call it. */
const readSpan = (question: string, today: string): [day: string, name: string] => {
  if (/\btoday\b/i.test(question)) return [today, 'today'];
  if (/\btomorrow\b/i.test(question)) return [addDays(today, 1), 'until tomorrow'];
  const days = Number(/\bnext (\d{1,3}) days/i.exec(question)?.[1]) || (/month/i.test(question) ? 31 : 7);
  return [addDays(today, days), `in the next ${days} days`];
};

/** In the order of their days the overdue ones come first, so they are passed over. */
const readComing = (said: Said, filter: string, overdue: number) => {
  const firstPage = Math.floor(overdue / PAGE) + 1;
  const readPage = (page: number) =>
    readTasks(said, `sortBy=dueDate&limit=${PAGE}&page=${page}${filter}${OPEN}`);
  const { data, meta } = readPage(firstPage);
  const hasMore = meta.total > firstPage * PAGE;
  return [...data.slice(overdue % PAGE), ...(hasMore ? readPage(firstPage + 1).data : [])];
};

/** For an answer about a client: how its work stands. */
export const tasksOfClient = (said: Said, { id, name }: Client) => {
  const { data, meta } = readTasks(said, `sortBy=dueDate&limit=5&clientId=${id}${OPEN}`);
  if (meta.total === 0) return 'No open tasks.';
  return paragraphs(`**${count(meta.total, 'open task')}**`, taskList(data, meta.total, said.today, name));
};
