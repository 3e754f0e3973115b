const SENTENCE_END = /[.!?]\s|\n\n/;

/** Best first. */
const PREFERRED_VOICE_NAMES = [
  'veena',
  'microsoft heera',
  'samantha',
  'karen',
  'moira',
  'tessa',
  'microsoft zira',
  'microsoft hazel',
];

/** The whole sentences of a text that is still coming, and what stands behind them. */
export const extractSentences = (text: string) => {
  const sentences: string[] = [];
  let rest = text;
  for (let end = SENTENCE_END.exec(rest); end; end = SENTENCE_END.exec(rest)) {
    const next = end.index + end[0].length;
    sentences.push(rest.slice(0, next).trim());
    rest = rest.slice(next);
  }
  return { sentences: sentences.filter(Boolean), rest };
};

/** Headings, list marks and numbers: what they say, a voice can't. */
const withoutMark = (line: string) => line.trimStart().replace(/^(?:#{1,6}|[-*]|\d{1,9}\.)\s+/, '');

/** What a person would read out of a written answer. */
export const stripMarkdown = (text: string) =>
  text
    .split('\n')
    .map(withoutMark)
    // Nobody can listen to a table.
    .filter(line => !line.startsWith('|'))
    .join('\n')
    .replace(/\*\*([^]+?)\*\*/g, '$1')
    .replace(/__([^]+?)__/g, '$1')
    .replace(/\*([^]+?)\*/g, '$1')
    .replace(/_([^]+?)_/g, '$1')
    .replace(/`([^]+?)`/g, '$1')
    .replace(/\[([^[\]]+)\]\([^()]+\)/g, '$1')
    .trim();

const simpleName = ({ name }: SpeechSynthesisVoice) =>
  name
    .toLowerCase()
    .replace(/( \(| - ).*/, '')
    .replace(/ desktop$/, '');

/** An English voice of this machine: others would send what is read to their makers. */
export const preferredLocalVoice = (voices: SpeechSynthesisVoice[]) => {
  const english = voices.filter(({ localService, lang }) => localService && /^en(?:[-_]|$)/i.test(lang));
  return PREFERRED_VOICE_NAMES.map(name => english.find(voice => simpleName(voice) === name)).find(Boolean);
};

const BLOCKED = 'Audio playback was blocked. Select Play reply to try again.';
const NO_OUTPUT = 'Audio output is unavailable. Check your speakers or headphones in system sound settings.';
const NO_VOICE = 'No speech voice is available. Check your system’s text-to-speech voices.';

const PLAYBACK_ERRORS: Record<string, string> = {
  'not-allowed': BLOCKED,
  'audio-hardware': NO_OUTPUT,
  'audio-busy': NO_OUTPUT,
  'synthesis-unavailable': NO_VOICE,
  'voice-unavailable': NO_VOICE,
  'language-unavailable': NO_VOICE,
};

export const playbackErrorMessage = (code: string) =>
  PLAYBACK_ERRORS[code] ?? 'KIRU couldn’t play this reply. Select Play reply to try again.';
