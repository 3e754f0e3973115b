import { TASK_GUIDE_MARKER } from '@morvela/contract/assistant';
import type { ModelMessage } from './languageModel.ts';

const LONGEST = 60;

/** A chat is called by its first question, as far as that fits a line. */
export const chatTitleOf = ({ content, files = [] }: Extract<ModelMessage, { role: 'user' }>) => {
  const task = content.startsWith(TASK_GUIDE_MARKER) && /^Task: (.+)$/m.exec(content)?.[1];
  const words = (task || content.trim() || files.map(({ fileName }) => fileName).join(', '))
    .replaceAll(/\s+/g, ' ')
    .trim();
  if (words.length <= LONGEST) return words || 'New chat';
  return `${words.slice(0, LONGEST).replace(/ \S*$/, '')}…`;
};
