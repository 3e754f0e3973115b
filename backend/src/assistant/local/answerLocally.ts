import { TASK_GUIDE_MARKER } from '@morvela/contract/assistant';
import { type Conversation, type ModelPart, quotesOthers } from '../languageModel.ts';
import { type Question, readContext, readQuestion, withSubjectOf, withWordsOf } from './question.ts';
import { readTaskBrief } from './readTaskBrief.ts';
import { CannotLookUp, NeedsTools, readConversation, type Said } from './said.ts';
import { admit } from './smallTalk.ts';
import { explainTask } from './taskGuide.ts';
import { answerTopic } from './topics.ts';
import type { Meaning } from './vocabulary.ts';

/** The whole answer, or the tools that have to tell something first. */
export const answerLocally = (conversation: Conversation): ModelPart[] => {
  const said = readConversation(conversation);
  try {
    return [{ text: answer(said) }];
  } catch (error) {
    if (error instanceof NeedsTools)
      return error.calls.map((call, index) => ({
        call: { ...call, id: `call-${conversation.messages.length}-${index}` },
      }));
    if (error instanceof CannotLookUp) return [{ text: `I could not look this up. ${error.message}` }];
    throw error;
  }
};

const answer = (said: Said) => {
  if (said.question.startsWith(TASK_GUIDE_MARKER)) return explainTask(said, readTaskBrief(said.question));
  const question = readQuestion(said, said.question, said.files);
  for (const [read, itself = question] of readings(said, question)) {
    const text = answerTopic(said, read, itself);
    if (text) return text;
  }
  return admit(question);
};

/** What only somebody or something has; whoever names nobody means the one before. */
const OF_SOMEBODY: Meaning[] = [
  'it',
  'notice',
  'status',
  'open',
  'done',
  'late',
  'fee',
  'handles',
  'when',
  'draft',
  'contact',
  'phone',
  'mail',
  'address',
  'gstin',
  'pan',
  'cin',
  'login',
  'boss',
  'role',
];

/**
 * A question may stand alone, be about what was spoken of before, or leave out even what it asks for, as in "And for
 * Kaveri?"
 */
function* readings(said: Said, question: Question): Generator<[read: Question, itself?: Question]> {
  const { meanings, filings, hasTerm, tasks, unknown } = question;
  const has = (...some: Meaning[]) => some.some(meaning => meanings.has(meaning));
  const isDefinition =
    has('what', 'explain') && meanings.size === 1 && tasks.length === 0 && (filings !== '' || hasTerm);
  const isTaskOrFile = said.earlier.some(quotesOthers);
  const goesOn = isTaskOrFile || has(...OF_SOMEBODY);
  const isForAll = has('me', 'us', 'everyone', 'task') || (has('client') && !isTaskOrFile);
  const standsAlone = !goesOn || isDefinition || (isForAll && !has('it', 'draft'));
  if (standsAlone) yield [question];
  const before = readContext(said);
  if (before) {
    const isMoreOfTheSame = has('it') && meanings.size === 1 && unknown.length === 0;
    const together = withWordsOf(question, before);
    if (isMoreOfTheSame) yield [together, together];
    yield [withSubjectOf(question, before)];
    yield [together, together];
  }
  if (!standsAlone) yield [question];
}
