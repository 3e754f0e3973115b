import { isRecord } from '../../requests/isRecord.ts';

/** A question back, with the replies to choose from. */
export type RadioSelection = { message: string; options: string[] };

const isOption = (value: unknown): value is string => typeof value === 'string' && value.trim() !== '';

/** Reads an answer that offers a choice; any other answer gives null. */
export const readRadioSelection = (content: string): RadioSelection | null => {
  if (!content.includes('radio_selection')) return null;
  let answer: unknown;
  try {
    answer = JSON.parse(content);
  } catch {
    return null;
  }
  if (!isRecord(answer) || answer.type !== 'radio_selection' || !Array.isArray(answer.options)) return null;
  const { message, options } = answer;
  // What a model writes may hold anything.
  return {
    message: typeof message === 'string' ? message : '',
    options: [...new Set(options.filter(isOption))],
  };
};
