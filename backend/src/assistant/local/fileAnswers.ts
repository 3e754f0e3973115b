import type { AssistantAttachment } from '@morvela/contract/assistant';
import type { Said } from './said.ts';
import { bullets, count, paragraphs, plain } from './wording.ts';

const MOST_LINES = 8;
const LONGEST_LINE = 200;

/** Finds in the files what the question names. It does not understand them, and says so. */
export const answerAboutFiles = ({ question, files }: Said) => {
  if (files.length === 0) return undefined;
  const words = question.toLowerCase().match(/[\p{L}\p{N}₹.,/-]{4,}/gu) ?? [];
  return paragraphs(
    ...files.map(file => findIn(file, words)),
    'I find words in a file, but I cannot judge what it means.',
  );
};

const findIn = ({ fileName, text }: AssistantAttachment, words: string[]) => {
  const name = `**${plain(fileName)}**`;
  const lines = text.split('\n').filter(line => line.trim());
  if (lines.length === 0) return `${name}: I could read no text in it. It may be a picture or a scan.`;
  const found = lines.filter(line => words.some(word => line.toLowerCase().includes(word)));
  const shown = (found.length > 0 ? found : lines).slice(0, MOST_LINES).map(shorten);
  const about = found.length > 0 ? `${count(found.length, 'line')} with your words` : 'it begins with';
  return paragraphs(`${name}, ${count(lines.length, 'line')}: ${about}`, bullets(shown));
};

const shorten = (line: string) =>
  plain(line.length > LONGEST_LINE ? `${line.slice(0, LONGEST_LINE)}…` : line);
