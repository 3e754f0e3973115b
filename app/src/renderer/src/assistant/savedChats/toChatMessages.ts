import type { AssistantChatMessage } from '@morvela/contract/assistant';

const hasText = ({ content }: AssistantChatMessage) => typeof content === 'string' && content.trim() !== '';

/** What a saved chat shows: what was asked and answered, and nothing that has no text. */
export const toChatMessages = (saved: AssistantChatMessage[]): AssistantChatMessage[] =>
  saved
    .filter(message => (message.role === 'user' || message.role === 'assistant') && hasText(message))
    .map(({ role, content }) => ({ role, content }));
