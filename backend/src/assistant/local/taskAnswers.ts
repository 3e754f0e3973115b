import type { Client } from '@morvela/contract/clients';
import { addDays } from '../../firms/today.ts';
import { findClient, findColleague, unknownName } from './names.ts';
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

type Scope = {
  filter: string;
  names: string[];
  hasStatus: boolean;
  /** Whom the question may name, though nobody is called so. */
  unknown: string;
};

/** A task has one category: what is about the notices of a tax is about notices. */
const filtersIn = (question: string) => {
  const found = FILTERS.filter(([words]) => words.test(question));
  const isAboutNotices = found.some(([, filter]) => filter === '&category=NOTICE');
  return found
    .filter(([, filter]) => !isAboutNotices || !/category=(?!NOTICE)/.test(filter))
    .map(([, filter, name]) => [filter, name]);
};

const readScope = (said: Said): Scope => {
  const { question, asker } = said;
  const isMine = /\b(my|mine|assigned to me|(should|must|do) I)\b/i.test(question);
  const client = findClient(said);
  const colleague = isMine || client ? undefined : findColleague(said);
  const parts = filtersIn(question);
  if (isMine) parts.push([`&assignedToUserId=${asker.userId}`, 'yours']);
  if (client) parts.push([`&clientId=${client.id}`, plain(client.name)]);
  if (colleague) parts.push([`&assignedToUserId=${colleague.userId}`, `with ${plain(colleague.name)}`]);
  const filter = parts.map(([part]) => part).join('');
  return {
    filter,
    names: parts.map(([, name = '']) => name),
    hasStatus: filter.includes('status='),
    unknown: client || colleague ? '' : unknownName(said),
  };
};

export const answerAboutTasks = (said: Said) => {
  const answer = ANSWERS.find(([words]) => words.test(said.question))?.[1];
  if (!answer) return undefined;
  const scope = readScope(said);
  return paragraphs(
    scope.unknown && `I find no client or colleague “${scope.unknown}”. Without that:`,
    answer(said, scope),
  );
};

const inBrackets = ({ names }: Scope) => (names.length > 0 ? ` (${names.join(', ')})` : '');

const openTasks = (said: Said, scope: Scope) => {
  const status = scope.hasStatus ? '' : OPEN;
  const { data, meta } = readTasks(said, `sortBy=dueDate&limit=10${scope.filter}${status}`);
  if (meta.total === 0) return `There is no such open task that you can see${inBrackets(scope)}.`;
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
      open > 0
        ? `${count(open, 'task is', 'tasks are')} open${inBrackets(scope)}, **${overdue} of them overdue**.`
        : `No task that you can see is open${inBrackets(scope)}.`,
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

const ANSWERS: [words: RegExp, answer: (said: Said, scope: Scope) => string][] = [
  [/\b(deadlines?|due|overdue|today|tomorrow|(this|next) (week|month))\b/i, deadlines],
  [/\bstatus\b|\bhow many\b|\boverview\b|\bworkload\b/i, taskStatus],
  [/\btasks?\b|\bnotices?\b|\bwork\b|\bto do\b|\bpending\b|\bcritical\b|\burgent\b/i, openTasks],
];

/** For an answer about a client: how its work stands. */
export const tasksOfClient = (said: Said, { id, name }: Client) => {
  const { data, meta } = readTasks(said, `sortBy=dueDate&limit=5&clientId=${id}${OPEN}`);
  if (meta.total === 0) return 'No open tasks.';
  return paragraphs(`**${count(meta.total, 'open task')}**`, taskList(data, meta.total, said.today, name));
};
