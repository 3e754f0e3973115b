import { z } from 'zod';
import { FILE_NAME_MAX_LENGTH } from './assets.ts';
import { exactText, text } from './texts.ts';

/** The assistant reads at most this many files with one question. */
export const MAX_ASSISTANT_FILES = 3;
export const CHAT_TITLE_MAX_LENGTH = 200;
/** The most saved chats that one answer lists. */
export const CHAT_LIST_MAX = 100;

/** The first line of a question that explains a whole task. */
export const TASK_GUIDE_MARKER = '[KIRU:TASK_GUIDE]';

/** Some of these end a line for one reader only. */
const LINE_END = /\r\n|[\n\v\f\r\u0085\u2028\u2029]/;

const indent = (line: string) => line && `    ${line}`;

/**
 * What others wrote, for a question that the application writes: the question's own words begin at the margin, and no
 * quoted line does.
 */
export const quoteText = (text: string) => text.split(LINE_END).map(indent).join('\n');

/** The same for a text that begins behind words of the question's own. */
export const quoteFurtherLines = (text: string) => {
  const [first = '', ...more] = text.split(LINE_END);
  return [first, ...more.map(indent)].join('\n');
};

/** The same for a text that has one line only. */
export const quoteOnOneLine = (text: string) => text.split(LINE_END).join(' ');

/** The backend says this, in exactly these words, of a saved chat that it fails to load. */
export const SAVED_CHAT_UNAVAILABLE =
  'This chat could not be loaded right now. Please try again in a moment.';

/** Of a whole conversation, with the texts of its files. */
export const CONVERSATION_MAX_LENGTH = 600_000;
export const CONVERSATION_TOO_LONG = 'This conversation has become too long. Please start a new chat.';
const partOfConversation = exactText(CONVERSATION_MAX_LENGTH, CONVERSATION_TOO_LONG);

const chatMessage = z.object({ role: z.enum(['user', 'assistant']), content: partOfConversation });
export type AssistantChatMessage = z.infer<typeof chatMessage>;

/** A file sent with a question: its text was taken out when it was uploaded. */
const assistantAttachment = z.object({
  fileName: exactText(FILE_NAME_MAX_LENGTH),
  mimeType: exactText(500),
  text: partOfConversation,
});
export type AssistantAttachment = z.infer<typeof assistantAttachment>;

/**
 * A question. With a `chat_id` it belongs to a saved chat, whose earlier messages the backend knows;
 * without one, `messages` is the whole conversation.
 */
export const assistantQuestion = z.object({
  firmId: exactText(100).optional(),
  chat_id: z.uuid().optional(),
  messages: z.array(chatMessage).min(1).max(2000, CONVERSATION_TOO_LONG),
  attachments: z.array(assistantAttachment).max(MAX_ASSISTANT_FILES).default([]),
});
export type AssistantQuestion = z.input<typeof assistantQuestion>;

export const assistantFrame = z.object({ action: z.literal('ai-chat'), data: assistantQuestion });
export type AssistantFrame = z.input<typeof assistantFrame>;

/** What comes back, piece by piece. Without a `chat_id` it belongs to the chat that was asked last. */
export type AssistantAnswerFrame =
  | { type: 'ai-chat-status'; data: { chat_id?: string; message: string } }
  | {
      type: 'ai-chat-chunk';
      data:
        | { chat_id?: string; chunk: string }
        | { chat_id?: string; error: string }
        | { type: 'chat_title'; chat_id: string; title: string }
        /** A question back, with the answers to choose from. */
        | { type: 'radio_selection'; chat_id?: string; message: string; options: string[] };
    }
  | { type: 'ai-chat-done'; data: { chat_id?: string } }
  | { type: 'ai-chat-error'; data: { chat_id?: string; message?: string } };

export type SavedChat = { chat_id: string; title: string | null; created_at: string; updated_at: string };

export const savedChatsQuery = z.object({
  limit: z.coerce.number().int().min(1).max(CHAT_LIST_MAX).default(30),
});

/** `next_before` is there while more chats are. This and the answers below come without an envelope. */
export type SavedChatList = { chats: SavedChat[]; next_before?: string | null };

export type SavedChatMessages = { chat_id: string; title: string | null; messages: AssistantChatMessage[] };

export const renameChatBody = z.object({ title: text(CHAT_TITLE_MAX_LENGTH).min(1) });
export type RenameChatBody = z.infer<typeof renameChatBody>;

/** What the assistant has learnt of the person and of the firm's clients. */
export type AssistantMemory = { profile: string[]; clients: { name?: string; summary?: string }[] };

/** What a file says, as far as it could be read. */
export type ExtractedText = { text: string };

/** What was said in a recording; nothing where nobody spoke. */
export type Transcript = { text: string };

/** The code of a refusal: no provider that understands speech is set up, so recording is of no use. */
export const CANNOT_HEAR = 'SPEECH_NOT_SET_UP';

/** A minute of mono sound, with room to spare. */
export const LONGEST_RECORDING_BYTES = 3_500_000;
