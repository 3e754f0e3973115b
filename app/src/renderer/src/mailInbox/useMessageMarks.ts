import type { TriageDecision } from '@morvela/contract/inbox';
import type { TaskSourceLink } from '@morvela/contract/tasks';
import { useEffect, useMemo, useState } from 'react';
import { shallowEqual } from 'react-redux';
import { inboxApi } from '../inbox/inboxApi.ts';
import { OPENS_TASKS, usePermissions } from '../permissions/usePermissions.ts';
import { type RootState, store } from '../store/store.ts';
import { useAppSelector } from '../store/storeHooks.ts';
import { tasksApi } from '../tasks/tasksApi.ts';
import { useSteadyPieces } from '../widgets/useSteadyPieces.ts';
import type { MessageMarks } from './conversations.ts';

const IDS_PER_LOOKUP = 200;

type Messages = readonly { id: string }[];
type Marks<Mark> = Partial<Record<string, Mark>>;
type Lookup<Mark> = {
  ask: (ids: string[]) => { unsubscribe: () => void };
  select: (ids: string[]) => (state: RootState) => { data?: Marks<Mark> };
};

const { getTaskSourceLinks } = tasksApi.endpoints;
const { getTriageDecisions } = inboxApi.endpoints;

const TASK_LINKS: Lookup<TaskSourceLink> = {
  ask: ids => store.dispatch(getTaskSourceLinks.initiate(ids)),
  select: getTaskSourceLinks.select,
};
const TRIAGE: Lookup<TriageDecision> = {
  ask: ids => store.dispatch(getTriageDecisions.initiate(ids)),
  select: getTriageDecisions.select,
};

/** What became of the messages. However long their list is, only what is new in it is asked for. */
export const useMessageMarks = (messages: Messages): MessageMarks => {
  const ids = useIds(messages);
  return { taskLinks: useLinksOf(ids), triage: useLookup(TRIAGE, ids) };
};

/** The tasks that were made from the messages. */
export const useTaskLinks = (messages: Messages) => useLinksOf(useIds(messages));

const useIds = (messages: Messages) => {
  const pieces = useSteadyPieces(messages, IDS_PER_LOOKUP);
  return useMemo(() => pieces.map(({ items }) => items.map(({ id }) => id)), [pieces]);
};

const NONE: string[][] = [];

/** Whoever may not open the tasks learns nothing of them. */
const useLinksOf = (ids: string[][]) =>
  useLookup(TASK_LINKS, usePermissions().hasAny(OPENS_TASKS) ? ids : NONE);

const useLookup = <Mark>({ ask, select }: Lookup<Mark>, pieces: string[][]): Marks<Mark> => {
  useEffect(() => {
    const asked = pieces.map(ask);
    return () => asked.forEach(lookup => lookup.unsubscribe());
  }, [ask, pieces]);
  const selects = useMemo(() => pieces.map(select), [select, pieces]);
  const answers = useAppSelector(state => selects.map(answerIn => answerIn(state).data), shallowEqual);
  const marks = useMemo<Marks<Mark>>(() => Object.assign({}, ...answers), [answers]);

  // A piece that has grown is asked for anew: until the answer is there, its marks are those that it had.
  const isWhole = answers.every(Boolean);
  const [last, setLast] = useState(marks);
  if (isWhole && last !== marks) setLast(marks);
  return useMemo(() => (isWhole ? marks : { ...last, ...marks }), [isWhole, last, marks]);
};
