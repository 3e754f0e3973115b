import { createAction } from '@reduxjs/toolkit';

export type AssistantPrompt = {
  prompt: string;
  /** Stands in the conversation in place of a long prompt. */
  displayPrompt?: string;
  followUps?: string[];
  contextTaskId?: string;
  contextTaskLabel?: string;
  startNewThread?: boolean;
};

/** Asks the assistant. It opens for that, wherever the person is. */
export const openWithPrompt = createAction<string | AssistantPrompt>('assistant/openWithPrompt');
