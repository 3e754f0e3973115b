import { z } from 'zod';
import { exactText } from './texts.ts';

export type InboxChannel = 'email' | 'whatsapp';

export type InboxUnreadCount = { total: number; byChannel: Partial<Record<InboxChannel, number>> };

/** Messages keep the ids of their channel. */
export const messageId = exactText(500).min(1);
export const byMessageId = z.object({ id: messageId });
