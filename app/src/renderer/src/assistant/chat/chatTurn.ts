import {
  type AssistantAttachment,
  type AssistantQuestion,
  MAX_ASSISTANT_FILES,
} from '@morvela/contract/assistant';
import type { AssistantMessage } from '../assistantMessage.ts';

/** What goes to the backend with a question. */
export type ChatTurn = Omit<AssistantQuestion, 'firmId'>;

type Asked = {
  isSaved: boolean;
  chatId: string;
  /** Everything up to and with the question. */
  history: AssistantMessage[];
  newFiles: AssistantAttachment[];
  keptFiles: AssistantAttachment[];
};

const toChatMessage = ({ role, content }: AssistantMessage) => ({ role, content });

/** The backend knows what was said in a saved chat, and has to be told all of any other. */
export const buildChatTurn = ({ isSaved, chatId, history, newFiles, keptFiles }: Asked): ChatTurn =>
  isSaved
    ? {
        chat_id: chatId,
        messages: history.slice(-1).map(toChatMessage),
        attachments: newFiles.slice(0, MAX_ASSISTANT_FILES),
      }
    : { messages: history.map(toChatMessage), attachments: keptFiles };

/** Whether a chat is a saved one. This is settled with its first question. */
export const chatMode = (savedModes: Map<string, boolean>, chatId: string, isAvailable: boolean) => {
  const isSaved = savedModes.get(chatId) ?? isAvailable;
  savedModes.set(chatId, isSaved);
  return isSaved;
};
