import type { AssistantAnswerFrame } from '@morvela/contract/assistant';
import { createListeners } from '../realtime/listeners.ts';

/** A piece of an answer, as it came. */
export type AiChatFrame = { type: AssistantAnswerFrame['type']; data: unknown };

const listeners = createListeners<[AiChatFrame]>();

/** Answers the function that ends the subscription. */
export const subscribeToAiChat = listeners.add;

const tell = (type: AiChatFrame['type']) => (data: unknown) => listeners.tell({ type, data });

export const answerFrames = {
  'ai-chat-status': tell('ai-chat-status'),
  'ai-chat-chunk': tell('ai-chat-chunk'),
  'ai-chat-done': tell('ai-chat-done'),
  'ai-chat-error': tell('ai-chat-error'),
};
