import { createSlice, type PayloadAction } from '@reduxjs/toolkit';
import type { InboxMessage } from '../../inbox/inboxMessages.ts';
import { personChanged } from '../../store/personChanged.ts';
import type { RootState } from '../../store/store.ts';
import { conversationOf } from '../conversations.ts';

type Written = {
  text: string;
  file?: File | undefined;
  /** Names every try to send it as it stands. */
  requestId: string;
};

export type ReplyDraft = Written & {
  /** Whom it is written to, whatever the list shows meanwhile. */
  message: InboxMessage;
  /** What is on its way, while the next reply is written already. */
  sending?: Written | undefined;
  /** Why it could not be sent. */
  error?: string;
};

/** Sent from here; the server's lists may not hold it yet. */
export type PendingReply = { id: string; body: string; time: string; file?: File };

/** Both by conversation. */
type Replies = { drafts: Record<string, ReplyDraft>; pending: Record<string, PendingReply[]> };

declare module '../../store/store.ts' {
  interface RootState {
    inboxReplies: Replies;
  }
}

type Change = { message: InboxMessage; change: Partial<Pick<ReplyDraft, 'text' | 'file'>> };

const none: Replies = { drafts: {}, pending: {} };

const slice = createSlice({
  name: 'inboxReplies',
  initialState: none,
  reducers: {
    replyChanged: {
      prepare: (payload: Change) => ({ payload: { ...payload, requestId: crypto.randomUUID() } }),
      reducer: ({ drafts }, { payload }: PayloadAction<Change & { requestId: string }>) => {
        const { message, change, requestId } = payload;
        const conversation = conversationOf(message);
        const draft = { text: '', ...drafts[conversation], message, ...change, requestId };
        if (draft.text || draft.file || draft.sending) drafts[conversation] = draft;
        else delete drafts[conversation];
      },
    },
    replyStarted: (
      { drafts, pending },
      { payload: { conversation, reply } }: PayloadAction<{ conversation: string; reply: PendingReply }>,
    ) => {
      const draft = drafts[conversation];
      if (draft) {
        const { text, file, requestId } = draft;
        Object.assign(draft, {
          sending: { text, file, requestId },
          text: '',
          file: undefined,
          error: undefined,
        });
      }
      (pending[conversation] ??= []).push(reply);
    },
    replyRefused: (
      { drafts, pending },
      {
        payload: { conversation, id, error },
      }: PayloadAction<{ conversation: string; id: string; error: string }>,
    ) => {
      const draft = drafts[conversation];
      if (draft?.sending) {
        const { sending, text, file, requestId } = draft;
        const isWrittenOn = text !== '' || file !== undefined;
        Object.assign(draft, {
          text: [sending.text, text].filter(Boolean).join('\n'),
          file: file ?? sending.file,
          requestId: isWrittenOn ? requestId : sending.requestId,
          sending: undefined,
          error,
        });
      }
      pending[conversation] = pending[conversation]?.filter(reply => reply.id !== id) ?? [];
    },
    replySent: ({ drafts }, { payload: conversation }: PayloadAction<string>) => {
      const draft = drafts[conversation];
      if (draft?.text || draft?.file) delete draft.sending;
      else delete drafts[conversation];
    },
    /** The server's own lists have them, or nobody looks any more. */
    pendingRepliesShown: ({ drafts, pending }, { payload: conversation }: PayloadAction<string>) => {
      if (!drafts[conversation]?.sending) delete pending[conversation];
    },
  },
  extraReducers: builder => builder.addCase(personChanged, () => none),
});

/** The messages that somebody is answering, by conversation. */
export const selectAnswered = ({
  inboxReplies: { drafts },
}: RootState): Partial<Record<string, InboxMessage>> =>
  Object.fromEntries(Object.entries(drafts).map(([conversation, { message }]) => [conversation, message]));

/** What somebody has begun to answer waits at its conversation until it is sent, and reaches no other. */
export const repliesReducer = slice.reducer;
export const { replyChanged, replyStarted, replyRefused, replySent, pendingRepliesShown } = slice.actions;
