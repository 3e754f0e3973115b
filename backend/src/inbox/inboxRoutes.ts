import { byMessageId } from '@morvela/contract/inbox';
import type { App } from '../http/app.ts';
import { CHANNEL_RIGHTS, countUnreadInbox, markInboxMessageRead } from './unreadInbox.ts';

const right = Object.values(CHANNEL_RIGHTS);

export const inboxRoutes = (app: App) => {
  app.get('/inbox/unread-count', { config: { right } }, async ({ member }) => ({
    data: await countUnreadInbox(member),
  }));

  app.post(
    '/inbox/messages/:id/read',
    { config: { right }, schema: { params: byMessageId } },
    async ({ member, params }) => {
      await markInboxMessageRead(member, params.id);
      return { data: null };
    },
  );
};
