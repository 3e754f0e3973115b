import { z } from 'zod';
import type { HuddleHistoryItem } from './huddles.ts';

/** A text of one person to another. Sent as a realtime frame too. */
export type ChatMessage = {
  id: string;
  threadId: string;
  senderId: string;
  /** Empty when the message is only its attachments. */
  body: string;
  createdAt: string;
  attachments?: ChatAttachment[];
};

export type ChatAttachment = { id: string; fileName: string; url: string };

export type ChatParty = {
  id: string;
  name: string;
  type: 'staff' | 'client';
  /** Absent counts as active. */
  isActive?: boolean;
};

export type ChatThread = {
  id: string;
  otherParticipant: ChatParty;
  latestMessage?: ChatMessage;
  /** The most recent call that has ended. */
  latestHuddle?: HuddleHistoryItem;
  /** The latest activity, message or call. Threads are listed by it, newest first. */
  updatedAt: string;
  unreadCount?: number;
};

export const THREADS_PAGE_SIZE = 10;
export const MESSAGES_PAGE_SIZE = 20;

export type PresenceStatus = 'online' | 'away' | 'in_huddle' | 'offline' | 'unknown';
export type Presence = { userId: string; status: PresenceStatus; huddleSince?: string };

export const PRESENCE_MAX_USERS = 100;

/** `fresh` asks past every cache, since the asker is about to act on the answer. */
export const presenceBody = z.object({
  userIds: z.array(z.string().min(1)).min(1).max(PRESENCE_MAX_USERS),
  fresh: z.boolean().optional(),
});
export type PresenceBody = z.infer<typeof presenceBody>;
