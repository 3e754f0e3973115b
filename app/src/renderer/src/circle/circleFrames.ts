import type { CircleMessage, CircleMessageAttachment } from '@morvela/contract/circle';
import { baseApi } from '../requests/baseApi.ts';
import { store } from '../store/store.ts';
import { createPendingRun } from '../realtime/pendingRun.ts';
import { appendCircleMessage, circleApi } from './circleApi.ts';

const CIRCLE_LIST_REFRESH_MS = 500;

type Unknown<Shape> = { [Field in keyof Shape]?: unknown };

const isText = (value: unknown): value is string => typeof value === 'string';
const isFilled = (value: unknown): value is string => isText(value) && value !== '';

const isAttachment = (value: unknown): value is CircleMessageAttachment => {
  const { id, assetId, url, fileName, mimeType, size } = (value ?? {}) as Unknown<CircleMessageAttachment>;
  return [id, assetId, url, fileName, mimeType].every(isText) && typeof size === 'number';
};

/** A message of another firm's member, or null when it isn't one. Attachments that aren't any are left out. */
export const parseCircleMessage = (value: unknown): CircleMessage | null => {
  const { id, threadId, createdAt, body, isSystem, senderId, attachments } = (value ??
    {}) as Unknown<CircleMessage>;
  if (!isFilled(id) || !isFilled(threadId) || !isFilled(createdAt) || !isText(body)) return null;
  if (typeof isSystem !== 'boolean' || !(senderId === null || isText(senderId))) return null;
  const files = Array.isArray(attachments) ? attachments.filter(isAttachment) : [];
  return { id, threadId, createdAt, body, isSystem, senderId, attachments: files };
};

const refreshThreadList = createPendingRun(
  () =>
    store.dispatch(
      baseApi.util.invalidateTags([
        { type: 'CircleThread', id: 'LIST' },
        { type: 'CircleThread', id: 'UNREAD' },
      ]),
    ),
  () => CIRCLE_LIST_REFRESH_MS,
);

export const applyCircleMessageFrame = (data: unknown) => {
  const message = parseCircleMessage(data);
  if (!message) {
    store.dispatch(baseApi.util.invalidateTags(['CircleThread']));
    return;
  }
  const { threadId } = message;
  const newestPage = circleApi.endpoints.getCircleMessages.select({ threadId })(store.getState());
  // The answer under way may have left the server before this message reached it.
  if (newestPage.isLoading) {
    store.dispatch(baseApi.util.invalidateTags([{ type: 'CircleThread', id: threadId }]));
  } else store.dispatch(appendCircleMessage(message));
  refreshThreadList();
};

/** What a notice about the circle makes stale. */
export type CircleChange = 'task' | 'counts';

export const applyCircleNotice = (change: CircleChange) =>
  store.dispatch(
    baseApi.util.invalidateTags(change === 'task' ? ['CircleCounts', 'CircleThread'] : ['CircleCounts']),
  );
