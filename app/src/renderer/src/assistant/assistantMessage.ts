import type { AssistantAttachment } from '@morvela/contract/assistant';

/** A message of a chat with the assistant, as the panel shows it. */
export type AssistantMessage = {
  role: 'user' | 'assistant';
  /** What was asked; or the answer as far as it has arrived, or what went wrong. */
  content: string;
  /** Stands in the question's place when that is long and written by the application. */
  displayContent?: string;
  attachments?: AssistantAttachment[];
  /** What the assistant did before it began to write. */
  steps?: string[];
  /** What it did after that. */
  laterSteps?: string[];
  /** How long the answer was when the first later step came. */
  splitAt?: number;
  isError?: boolean;
};

/** A chat that was asked something since the panel is there. Its names are those of a saved chat. */
export type AskedChat = { chat_id: string; title: string | null; updated_at: string; answering: boolean };
