/*
 * Gathers what the firm knows around a task and hands it to the builders of the prompt and the
 * follow-up questions. Client facts, source and attachments are looked up side by side through the
 * store's API endpoints, and the playbook is found locally. A failed lookup turns into undefined
 * instead of an error, so one missing answer doesn't stop the brief. The results are flattened
 * into one input object, which both builders read.
 */
import { store } from '../../store/store.ts';
import { clientsApi } from '../../clients/clientsApi.ts';
import type { TaskAttachment, TaskDetail, TriageTask } from '../taskRecords.ts';
import { tasksApi } from '../tasksApi.ts';
import { TASK_STATUS } from '../taskStatus.ts';
import { chatAttachmentsApi } from '../../assets/chatAttachmentsApi.ts';
import { findPlaybook } from '../playbooks/findPlaybook.ts';
import { buildTaskBrief } from './buildTaskBrief.ts';
import { buildTaskFollowUps } from './buildTaskFollowUps.ts';
import { flattenNotices, MAX_NOTICES } from './flattenNotices.ts';
import { flattenSource } from './flattenSource.ts';
import { readAttachment } from './readAttachment.ts';
import type { TaskBrief, TaskBriefInput, TaskBriefRequest } from './taskBriefInput.ts';

/**
 * More are asked for than are shown, because the task itself and finished ones are sorted out only
 * after the answer has come.
 */
const CLIENT_TASKS_ASKED = 50;
const MAX_RELATED_TASKS = 10;
const MAX_READ_ATTACHMENTS = 3;

const { getClient, getClientCredentials, getClientNotices } = clientsApi.endpoints;
const { getTasks, getTaskSource } = tasksApi.endpoints;
const { extractChatAttachment } = chatAttachmentsApi.endpoints;

/** An answer that is in the cache will do. */
const ONCE = { subscribe: false };

/** Looks up whatever helps to explain a task. What can't be had is left out, and the brief says so. */
export const composeTaskBrief = async (
  request: TaskBriefRequest,
  credentialsVisible: boolean,
  mayViewClients: boolean,
): Promise<TaskBrief> => {
  const { detail } = request;
  const sees = { clients: mayViewClients, credentials: credentialsVisible };
  // The day in UTC, the same reckoning that the notices' day counts use.
  const today = new Date().toISOString().slice(0, 10);
  // Lookups without an id, a source or an address to go by are skipped.
  const [clientFacts, source, attachmentTexts] = await Promise.all([
    detail.clientId ? readClientFacts(detail.clientId, detail, sees, today) : undefined,
    detail.sourceRef?.kind ? answerOf(store.dispatch(getTaskSource.initiate(detail.id, ONCE))) : undefined,
    readAttachments(detail.attachments),
  ]);
  // Spreading undefined adds nothing, so a task without a client simply lacks the client fields.
  const input: TaskBriefInput = {
    ...request,
    credentialsVisible,
    ...clientFacts,
    source: source && flattenSource(source),
    ...attachmentTexts,
    playbook: findPlaybook(detail.categoryCode, detail.title),
  };
  return { prompt: buildTaskBrief(input, today), followUps: buildTaskFollowUps(input) };
};

/**
 * The store's lookups resolve with a result object even when they fail, so success has to be
 * checked here; a failure becomes undefined.
 */
const answerOf = async <Answer>(lookup: PromiseLike<{ data?: Answer; isSuccess: boolean }>) => {
  const { data, isSuccess } = await lookup;
  return isSuccess ? data : undefined;
};

/**
 * Asks for the client's facts in parallel. What the person may not see is not requested at all;
 * the related tasks are asked for either way.
 */
const readClientFacts = async (
  clientId: string,
  task: TaskDetail,
  sees: { clients: boolean; credentials: boolean },
  today: string,
) => {
  const [client, credentials, tasks, notices] = await Promise.all([
    sees.clients ? answerOf(store.dispatch(getClient.initiate(clientId, ONCE))) : undefined,
    sees.credentials ? answerOf(store.dispatch(getClientCredentials.initiate(clientId, ONCE))) : undefined,
    answerOf(store.dispatch(getTasks.initiate({ clientId, limit: CLIENT_TASKS_ASKED }, ONCE))),
    sees.clients
      ? answerOf(
          store.dispatch(getClientNotices.initiate({ clientId, grouped: true, limit: MAX_NOTICES }, ONCE)),
        )
      : undefined,
  ]);
  // `noticesChecked` is false both when the request failed and when it was not allowed. An empty
  // answer gives an empty list and true.
  return {
    client,
    credentials,
    relatedTasks: tasks && otherOpenTasks(tasks.data, task),
    notices: notices && flattenNotices(notices.data, today),
    noticesChecked: notices !== undefined,
  };
};

/**
 * Leaves out the task itself, by id and by number, and finished ones, then keeps the first ten.
 * The check for an empty `taskNumber` matters: without it, a task lacking a number would drop the
 * others that lack one too.
 */
const otherOpenTasks = (tasks: readonly TriageTask[], { id, taskNumber }: TaskDetail) =>
  tasks
    .filter(task => task.id !== id && (!taskNumber || task.taskNumber !== taskNumber))
    .filter(({ status }) => status !== 'done' && status !== 'closed')
    .slice(0, MAX_RELATED_TASKS)
    .map(task => ({
      ref: task.taskNumber || task.id,
      title: task.title,
      status: TASK_STATUS[task.status].label,
      due: task.due,
    }));

/**
 * `unwrap` turns a failure into a rejection, which `readAttachment` catches and answers with
 * undefined.
 */
const extract = (file: File) => store.dispatch(extractChatAttachment.initiate(file)).unwrap();

/**
 * Reads the first few files that have an address and keeps those that gave text.
 */
const readAttachments = async (attachments: readonly TaskAttachment[]) => {
  // Files without an address are removed before the cut, so they don't use up one of the three
  // places.
  const excerpts = await Promise.all(
    attachments
      .flatMap(({ id, name, url }) => (url ? [{ id, name, url }] : []))
      .slice(0, MAX_READ_ATTACHMENTS)
      .map(async ({ id, name, url }) => [id, await readAttachment(url, name, extract)] as const),
  );
  const attachmentExcerpts = new Map(excerpts.flatMap(([id, text]) => (text ? [[id, text]] : [])));
  // Undefined when no file could be tried, false when none of those tried gave text, true when at
  // least one did.
  return {
    attachmentExcerpts,
    attachmentsRead: excerpts.length > 0 ? attachmentExcerpts.size > 0 : undefined,
  };
};
