/** What the backend pushes. It can send nothing else, and only to people of the frame's firm. */
export type RealtimeFrame =
  | { type: 'new-message'; data: ChatMessageRecord }
  | { type: 'huddle-event'; data: HuddleEventData }
  | { type: 'unread-count'; data: { firmId?: string; total: number; byChannel: Record<string, number> } }
  | { type: 'circle.message'; data: CircleMessageRecord }
  | { type: 'notification-created'; data: NotificationFrameData & { notification: NotificationRecord } }
  | { type: 'notification-read'; data: NotificationFrameData }
  | { type: 'task-updated'; data: { taskId?: string } }
  | { type: `ai-chat-${'status' | 'chunk' | 'done' | 'error'}`; data: Record<string, unknown> };

export type ChatMessageRecord = {
  id: string;
  threadId: string;
  senderId: string;
  body: string;
  createdAt: string;
  attachments?: AttachmentRecord[];
};

export type AttachmentRecord = {
  id: string;
  assetId: string;
  url: string;
  fileName: string;
  mimeType: string;
  size: number;
};

export type HuddleRecord = {
  id: string;
  threadId: string;
  status: string;
  startedByUserId: string;
  participantIds: string[];
};

export type HuddleEventData = {
  kind: 'started' | 'ended' | 'recording' | 'transcript' | 'summary';
  huddle: HuddleRecord;
  reason?: 'no_answer' | 'alone' | 'declined' | 'busy';
};

export type CircleMessageRecord = {
  id: string;
  threadId: string;
  createdAt: string;
  body: string;
  isSystem: boolean;
  /** Null for a system message; always present. */
  senderId: string | null;
  attachments: AttachmentRecord[];
};

export type NotificationRecord = {
  id: string;
  category: string;
  type: string;
  title: string;
  body: string | null;
  linkPath: string | null;
  createdAt: string;
};

export type NotificationFrameData = {
  firmId?: string;
  unread: number;
  /** Null while there is none; always present. */
  latestAt: string | null;
};

export type DeviceState = 'active' | 'away';

/** What the screens send. */
export type PresenceFrame = { action: 'presence'; data: { state: DeviceState } };
export type ClientFrame =
  | PresenceFrame
  | { action: 'ai-chat'; data: { firmId?: string } & Record<string, unknown> };
