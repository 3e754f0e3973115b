import type { AssistantAttachment } from '@morvela/contract/assistant';
import type { Client, ClientCredential, ClientNotice } from '@morvela/contract/clients';
import type { TaskCategory, TaskDto, TaskKanban } from '@morvela/contract/tasks';
import type { FirmUser } from '@morvela/contract/users';
import type { ComplianceRule } from '../complianceRules.ts';
import type { Conversation, ModelMessage, ToolCall } from '../languageModel.ts';

/** A question with everything that an answer may draw on. */
export type Said = Pick<Conversation, 'asker' | 'today' | 'memory'> & {
  question: string;
  /** Those of the question, or else the latest of the chat. */
  files: AssistantAttachment[];
  /** What was said before it. */
  earlier: ModelMessage[];
  lookUp: (tool: string, input: object) => unknown;
  canRemember: boolean;
};

/** Ends the attempt to answer: it is made again once the tool has told. */
export class NeedsTool extends Error {
  readonly call: Omit<ToolCall, 'id'>;

  constructor(name: string, input: object) {
    super(`${name} has to be asked first`);
    this.call = { name, input };
  }
}

/** A tool refused; the message says why in words for the person. */
export class CannotLookUp extends Error {}

/**
 * Answers are written as if every tool told at once. Until it has, the attempt ends at that place and begins anew
 * afterwards, with what is known by then.
 */
export const readConversation = ({ messages, tools, ...known }: Conversation): Said => {
  const at = messages.findLastIndex(({ role }) => role === 'user');
  const results = resultsOf(messages.slice(at + 1));
  const withFiles = messages.findLast(message => message.role === 'user' && message.files?.length);
  return {
    ...known,
    question: messages[at]?.content ?? '',
    files: withFiles?.role === 'user' ? (withFiles.files ?? []) : [],
    earlier: messages.slice(0, at),
    canRemember: tools.some(({ name }) => name === 'remember_for_later'),
    lookUp: (name, input) => {
      const result = results.get(keyOf(name, input));
      if (result === undefined) throw new NeedsTool(name, input);
      const found = JSON.parse(result) as { error?: string };
      if (found.error) throw new CannotLookUp(found.error);
      return found;
    },
  };
};

/** What the tools have told since the question, by what they were asked. */
const resultsOf = (messages: ModelMessage[]) => {
  const told = new Map(
    messages.flatMap(message => (message.role === 'tool' ? [[message.callId, message.content]] : [])),
  );
  const calls = messages.flatMap(message => (message.role === 'assistant' ? (message.calls ?? []) : []));
  return new Map(calls.map(({ id, name, input }) => [keyOf(name, input), told.get(id)]));
};

const keyOf = (name: string, input: unknown) => name + JSON.stringify(input);

type Page<Row> = { data: Row[]; meta: { total: number } };

const read = ({ lookUp }: Said, path: string) => lookUp('call_morvela_api', { path });
const readOne = (said: Said, path: string) => (read(said, path) as { data: unknown }).data;

export const readTasks = (said: Said, query: string) => read(said, `/tasks?${query}`) as Page<TaskDto>;

export const readTask = (said: Said, id: string) => readOne(said, `/tasks/${id}`) as TaskDto;

/** How many tasks there are of each status. */
export const countByStatus = (said: Said, query: string) =>
  (readOne(said, `/tasks/kanban?limit=1${query}`) as TaskKanban).columns;

export const searchClients = (said: Said, words: string) =>
  read(said, `/clients?limit=8&search=${encodeURIComponent(words)}`) as Page<Client>;

export const searchPeople = (said: Said, words: string) =>
  read(said, `/users?includePartners=true&search=${encodeURIComponent(words)}`) as Page<FirmUser>;

/** All of them, the newest first: without a day to begin with, a new one hides those still to be answered. */
export const readNotices = (said: Said, clientId: string) =>
  read(said, `/clients/${clientId}/notices?grouped=false&dateFrom=2000-01-01`) as Page<ClientNotice>;

export const readLogins = (said: Said, clientId: string) =>
  readOne(said, `/clients/${clientId}/credentials`) as ClientCredential[];

export const findRules = (
  { lookUp }: Said,
  query: string,
  more: { tax_type?: TaskCategory; days_late?: number } = {},
) => (lookUp('query_compliance_rules', { query, ...more }) as { rules: ComplianceRule[] }).rules;

/** Leaves the choice to the person, and ends the answer. */
export const askBack = (message: string, options: string[]): never => {
  throw new NeedsTool('ask_to_choose', { message, options });
};

/** It happens on the side: without it, the answer is the same. */
export const rememberForLater = ({ lookUp, canRemember }: Said, sentence: string, clientId?: string) => {
  if (!canRemember) return;
  try {
    lookUp('remember_for_later', { sentence, client_id: clientId });
  } catch (error) {
    if (!(error instanceof CannotLookUp)) throw error;
  }
};
