import type { NotificationRecord, UnreadStatus } from '@morvela/contract/notifications';
import { isRecord } from '../requests/isRecord.ts';

type Unknown<Shape> = { [Field in keyof Shape]?: unknown };

const isFilled = (value: unknown): value is string => typeof value === 'string' && value !== '';
const isTextOrNone = (value: unknown): value is string | null | undefined =>
  value == null || typeof value === 'string';

const parseNotification = (value: unknown): NotificationRecord | null => {
  if (!isRecord(value)) return null;
  const { id, category, type, title, body, linkPath, createdAt } = value as Unknown<NotificationRecord>;
  if (!isFilled(id) || !isFilled(category) || !isFilled(type) || !isFilled(title)) return null;
  if (!isFilled(createdAt) || Number.isNaN(Date.parse(createdAt))) return null;
  if (!isTextOrNone(body) || !isTextOrNone(linkPath)) return null;
  return { id, category, type, title, body: body ?? null, linkPath: linkPath ?? null, createdAt };
};

/** What a frame is good for: nothing, only to ask the server again, or the new count and perhaps an alert. */
type UnreadStatusFrame =
  | 'ignore'
  | 'refetch'
  | { status: UnreadStatus; notification: NotificationRecord | null };

export const parseUnreadStatusFrame = (data: unknown, activeFirmId: string | null): UnreadStatusFrame => {
  if (!isRecord(data)) return 'refetch';
  const { firmId, unread, latestAt, notification } = data;
  if (typeof firmId === 'string' && firmId !== activeFirmId) return 'ignore';
  if (!Number.isInteger(unread) || Number(unread) < 0) return 'refetch';
  if (latestAt !== null && typeof latestAt !== 'string') return 'refetch';
  return { status: { unread: Number(unread), latestAt }, notification: parseNotification(notification) };
};

/** What was read, perhaps on another device, before this window told of it. */
export const readIdsOf = (data: unknown): unknown[] =>
  isRecord(data) && Array.isArray(data.readIds) ? data.readIds : [];

const notificationOf = (data: unknown) => (isRecord(data) ? parseNotification(data.notification) : null);

/** A frame that names no notification may be about any category. */
export const frameTouchesCategory = (data: unknown, category: string) =>
  !isRecord(data) || !('notification' in data) || notificationOf(data)?.category === category;
