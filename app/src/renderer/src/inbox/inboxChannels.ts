import type { InboxChannel } from '@morvela/contract/inbox';
import { PERMISSIONS } from '@morvela/contract/permissions';

const CHANNEL_PERMISSIONS = {
  email: PERMISSIONS.INBOX_EMAIL_ACCESS,
  whatsapp: PERMISSIONS.INBOX_WHATSAPP_ACCESS,
} satisfies Record<InboxChannel, string>;

/** Either of these opens the inbox. */
export const INBOX_CHANNEL_PERMISSIONS = Object.values(CHANNEL_PERMISSIONS);

export const allowedInboxChannels = (has: (key: string) => boolean) =>
  (['email', 'whatsapp'] as const).filter(channel => has(CHANNEL_PERMISSIONS[channel]));

/** Turns the channel that an address asks for into one that the user may see. */
export const resolveInboxChannel = (requested: InboxChannel, allowed: readonly InboxChannel[]) =>
  allowed.includes(requested) ? requested : (allowed[0] ?? requested);
