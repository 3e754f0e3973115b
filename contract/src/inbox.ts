import { z } from 'zod';

export type InboxChannel = 'email' | 'whatsapp';

export type InboxUnreadCount = { total: number; byChannel: Partial<Record<InboxChannel, number>> };

/** Messages keep the ids of their channel. */
export const byMessageId = z.object({ id: z.string().min(1).max(500) });
