import type { ChatMessage } from '@morvela/contract/chat';
import type { HuddleEventFrame } from '@morvela/contract/huddles';
import type { InboxUnreadCount } from '@morvela/contract/inbox';
import { screenSettings } from '../../../shared/buildSettings.ts';
import { isRecord } from '../requests/isRecord.ts';
import { applyIncomingMessage } from '../chat/incomingMessage.ts';
import { applyCircleMessageFrame } from '../circle/circleFrames.ts';
import { applyHuddleEvent } from '../huddles/huddleEvents.ts';
import { applyUnreadCount } from '../inbox/inboxChanges.ts';
import { applyNotificationFrame } from '../notifications/notificationFrames.ts';
import { applyTaskUpdate } from '../tasks/taskFrames.ts';
import { createListeners } from './listeners.ts';

type UnknownFrame = { type?: unknown; data?: unknown };
export type AiChatFrame = { type: `ai-chat-${string}`; data?: unknown };

const aiChatListeners = createListeners<[AiChatFrame]>();

/** The assistant's frames arrive whole. Answers the function that ends the subscription. */
export const subscribeToAiChat = aiChatListeners.add;

const isAiChat = (frame: UnknownFrame): frame is AiChatFrame =>
  typeof frame.type === 'string' && frame.type.startsWith('ai-chat-');

const isHuddleEvent = (data: unknown): data is HuddleEventFrame =>
  isRecord(data) &&
  typeof data.kind === 'string' &&
  isRecord(data.huddle) &&
  typeof data.huddle.id === 'string';

const isUnreadCount = (data: unknown): data is { firmId?: string } & InboxUnreadCount =>
  isRecord(data) && typeof data.total === 'number';

const route = (frame: UnknownFrame) => {
  const { type, data } = frame;
  if (isAiChat(frame)) aiChatListeners.tell(frame);
  else if (type === 'new-message' && isRecord(data)) applyIncomingMessage(data as ChatMessage);
  else if (type === 'huddle-event' && isHuddleEvent(data)) {
    if (screenSettings.huddlesEnabled) applyHuddleEvent(data);
  } else if (type === 'unread-count' && isUnreadCount(data)) applyUnreadCount(data);
  else if (type === 'circle.message') {
    if (screenSettings.circleEnabled) applyCircleMessageFrame(data);
  } else if (type === 'notification-created' || type === 'notification-read') applyNotificationFrame(data);
  else if (type === 'task-updated') applyTaskUpdate(data);
};

/** Applies one message of the socket. One that nobody can use is dropped, and alone. */
export const handleFrame = (message: unknown) => {
  if (typeof message !== 'string') return;
  let frame: unknown;
  try {
    frame = JSON.parse(message);
  } catch {
    return;
  }
  if (!isRecord(frame)) return;
  try {
    route(frame);
  } catch (error) {
    // The next frames still count, but nobody should overlook this one.
    reportError(error);
  }
};
