import { TASK_GUIDE_MARKER } from '@morvela/contract/assistant';
import { type Conversation, type ModelPart, quotesOthers } from '../languageModel.ts';
import { type Question, readContext, readQuestion, withSubjectOf, withWordsOf } from './question.ts';
import { readTaskBrief } from './readTaskBrief.ts';
import { CannotLookUp, NeedsTools, readConversation, type Said } from './said.ts';
import { admit } from './smallTalk.ts';
import { explainTask } from './taskGuide.ts';
import { answerTopic } from './topics.ts';
import type { Meaning } from './vocabulary.ts';
import { paragraphs, plain } from './wording.ts';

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
  const text = answerAs(said, question);
  const admitted = () =>
    admit(question, question.files.length > 0 ? question.files : readContext(said)?.files);
  if (text || question.unknown.length === 0) return text ?? admitted();
  // A word that nobody knows may say little. Whoever reads the answer sees that it was left out.
  const rest = saysMore(question) ? answerAs(said, { ...question, unknown: [] }) : undefined;
  return rest
    ? paragraphs(`I don’t know about “${plain(question.unknown.join(' '))}”. Without that:`, rest)
    : admitted();
};

const SAY_LITTLE = new Set<Meaning>([
  'it',
  'when',
  'many',
  'who',
  'what',
  'me',
  'us',
  'everyone',
  'hello',
  'task',
]);

/** Besides the words that nobody knows. */
const saysMore = ({ meanings, clients, people, tasks, filings }: Question) =>
  clients.length + people.length + tasks.length + filings.length > 0 ||
  [...meanings].some(meaning => !SAY_LITTLE.has(meaning));

const answerAs = (said: Said, question: Question) => {
  for (const [read, itself = question] of readings(said, question)) {
    const text = answerTopic(said, read, itself);
    if (text) return text;
  }
  return undefined;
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

/** Such as "And for Kaveri?" and "By when?" */
const asksNothing = ({ meanings, unknown, span, filings }: Question) =>
  (meanings.size > 0 || span !== undefined || filings !== '') &&
  unknown.length === 0 &&
  [...meanings].every(meaning => ['it', 'when', 'many'].includes(meaning));

/**
 * A question may stand alone, be about what was spoken of before, or leave out even what it asks for, as in "And for
 * Kaveri?"
 */
function* readings(said: Said, question: Question): Generator<[read: Question, itself?: Question]> {
  const { meanings, filings, hasTerm, tasks } = question;
  const has = (...some: Meaning[]) => some.some(meaning => meanings.has(meaning));
  const isDefinition =
    has('what', 'explain') && meanings.size === 1 && tasks.length === 0 && (filings !== '' || hasTerm);
  const isTaskOrFile = said.earlier.some(quotesOthers);
  const goesOn =
    isTaskOrFile || asksNothing(question) || has(...OF_SOMEBODY) || (has('due') && !question.span);
  const isForAll = has('me', 'everyone', 'task') || (has('client', 'us') && !isTaskOrFile);
  const standsAlone = !goesOn || isDefinition || (isForAll && !has('it', 'draft'));
  if (standsAlone) yield [question];
  const before = readContext(said);
  if (before) {
    const isMoreOfTheSame = asksNothing(question) && !before.brief;
    const together = withWordsOf(question, before);
    if (isMoreOfTheSame && before.files.length === 0) yield [together, together];
    yield [withSubjectOf(question, before)];
    // What was looked for in a file before is not what is looked for now.
    if (before.files.length === 0 || isMoreOfTheSame) yield [together, together];
  }
  if (!standsAlone) yield [question];
}
