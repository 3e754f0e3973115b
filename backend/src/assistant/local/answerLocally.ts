import type { Conversation, ModelPart } from '../languageModel.ts';
import { answerAboutClient, answerAboutClientDetails } from './clientAnswers.ts';
import { answerAboutFiles } from './fileAnswers.ts';
import { answerAboutOneTask } from './oneTaskAnswer.ts';
import { answerAboutRules } from './ruleAnswers.ts';
import { CannotLookUp, NeedsTool, readConversation, type Said } from './said.ts';
import { answerSmallTalk, whatICan } from './smallTalk.ts';
import { answerAboutTasks } from './taskAnswers.ts';
import { answerAboutTaskBrief } from './taskBriefAnswers.ts';

/** Undefined for a question that is none of its kind. */
type Answerer = (said: Said) => string | undefined;

const hasOwnFiles = ({ messages }: Conversation) => {
  const asked = messages.findLast(({ role }) => role === 'user');
  return asked?.role === 'user' && Boolean(asked.files?.length);
};

/** In this order: the first that knows an answer gives it. */
const ANSWERERS: Answerer[] = [
  answerAboutTaskBrief,
  answerSmallTalk,
  answerAboutOneTask,
  answerAboutRules,
  answerAboutClientDetails,
  answerAboutTasks,
  answerAboutClient,
  answerAboutFiles,
];

/** The whole answer, or the tool that has to tell something first. */
export const answerLocally = (conversation: Conversation): ModelPart => {
  const said = readConversation(conversation);
  const answerers = hasOwnFiles(conversation) ? [answerAboutTaskBrief, answerAboutFiles] : ANSWERERS;
  try {
    for (const answerer of answerers) {
      const text = answerer(said);
      if (text) return { text };
    }
    return { text: whatICan('I have no answer to this. What I know about:') };
  } catch (error) {
    if (error instanceof NeedsTool)
      return { call: { ...error.call, id: `call-${conversation.messages.length}` } };
    if (error instanceof CannotLookUp) return { text: `I could not look this up. ${error.message}` };
    throw error;
  }
};
