import type { Conversation, ModelPart } from '../languageModel.ts';
import { CannotLookUp, NeedsTool, readConversation, type Said } from './said.ts';
import { answerAboutTasks } from './taskAnswers.ts';

/** Undefined for a question that is none of its kind. */
export type Answerer = (said: Said) => string | undefined;

/** In this order: the first that knows an answer gives it. */
const ANSWERERS: Answerer[] = [answerAboutTasks];

/** The whole answer, or the tool that has to tell something first. */
export const answerLocally = (conversation: Conversation): ModelPart => {
  const said = readConversation(conversation);
  try {
    for (const answerer of ANSWERERS) {
      const text = answerer(said);
      if (text) return { text };
    }
    return { text: WHAT_I_CAN };
  } catch (error) {
    if (error instanceof NeedsTool) return { call: error.call };
    if (error instanceof CannotLookUp) return { text: `I could not look this up. ${error.message}` };
    throw error;
  }
};

const WHAT_I_CAN = 'I cannot answer this.';
