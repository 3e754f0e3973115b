import { setTimeout as sleep } from 'node:timers/promises';
import type { Conversation, LanguageModel, ModelPart } from './languageModel.ts';
import { answerLocally } from './local/answerLocally.ts';

/** About as fast as one reads across a page. */
const PIECE_MS = 18;
const PIECE = /\S+(?:\s+\S+){0,3}\s*/g;

/**
 * Stands in for a language model on machines without one. It knows a set of questions, answers them from the firm's own
 * data and the rule base, and says so when it doesn't know something.
 */
export const localModel: LanguageModel = {
  reply: async function* (conversation: Conversation): AsyncGenerator<ModelPart> {
    const reply = answerLocally(conversation);
    if ('call' in reply) yield reply;
    else
      for (const text of reply.text.match(PIECE) ?? []) {
        await sleep(PIECE_MS, null, { signal: conversation.signal });
        yield { text };
      }
  },
};
