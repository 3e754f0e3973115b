import type { AssistantAttachment } from '@morvela/contract/assistant';
import type { Client } from '@morvela/contract/clients';
import type { TaskCategory, TaskDto } from '@morvela/contract/tasks';
import type { ComplianceRule } from '../complianceRules.ts';
import type { Conversation, ModelMessage, ToolCall } from '../languageModel.ts';

/** A question with everything that an answer may draw on. */
export type Said = Pick<Conversation, 'asker' | 'today' | 'memory'> & {
  question: string;
  files: AssistantAttachment[];
  /** What was said before it. */
  earlier: ModelMessage[];
  lookUp: (tool: string, input: object) => unknown;
};

/** Ends the attempt to answer: it is made again once the tool has told. */
export class NeedsTool extends Error {
  readonly call: ToolCall;

  constructor(call: ToolCall) {
    super(`${call.name} has to be asked first`);
    this.call = call;
  }
}

/** A tool refused; the message says why in words for the person. */
export class CannotLookUp extends Error {}

/**
 * Answers are written as if every tool told at once. Until it has, the attempt ends at that place and begins anew
 * afterwards, with what is known by then.
 */
export const readConversation = ({ messages, ...known }: Conversation): Said => {
  const at = messages.findLastIndex(({ role }) => role === 'user');
  const asked = messages[at];
  const since = messages.slice(at + 1);
  const told = new Map(
    since.flatMap(message => (message.role === 'tool' ? [[message.callId, message.content]] : [])),
  );
  const results = new Map(
    since
      .flatMap(message => (message.role === 'assistant' ? (message.calls ?? []) : []))
      .map(({ id, name, input }) => [keyOf(name, input), told.get(id)]),
  );
  return {
    ...known,
    question: asked?.content ?? '',
    files: asked?.role === 'user' ? (asked.files ?? []) : [],
    earlier: messages.slice(0, at),
    lookUp: (name: string, input: object) => {
      const result = results.get(keyOf(name, input));
      if (result === undefined) throw new NeedsTool({ id: `call-${since.length}`, name, input });
      const found = JSON.parse(result) as { error?: string };
      if (found.error) throw new CannotLookUp(found.error);
      return found;
    },
  };
};

const keyOf = (name: string, input: unknown) => name + JSON.stringify(input);

type Page<Row> = { data: Row[]; meta: { total: number } };

const read = ({ lookUp }: Said, path: string) => lookUp('call_morvela_api', { path });

export const readTasks = (said: Said, query: string) => read(said, `/tasks?${query}`) as Page<TaskDto>;

export const readClients = (said: Said, search: string) =>
  read(said, `/clients?limit=8&search=${encodeURIComponent(search)}`) as Page<Client>;

export const findRules = (
  { lookUp }: Said,
  query: string,
  more: { tax_type?: TaskCategory; days_late?: number } = {},
) => (lookUp('query_compliance_rules', { query, ...more }) as { rules: ComplianceRule[] }).rules;
