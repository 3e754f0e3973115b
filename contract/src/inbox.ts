export type InboxChannel = 'email' | 'whatsapp';

export type InboxUnreadCount = { total: number; byChannel: Partial<Record<InboxChannel, number>> };
