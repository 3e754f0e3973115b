import {
  notificationPreferencesBody,
  notificationsQuery,
  unreadCountQuery,
} from '@morvela/contract/notifications';
import { byId } from '@morvela/contract/query';
import { eq } from 'drizzle-orm';
import { inFirm } from '../database/database.ts';
import type { App } from '../http/app.ts';
import { changeNotificationPreferences, getNotificationPreferences } from './notificationPreferences.ts';
import { countUnread, listNotifications, readNotifications } from './notifications.ts';
import { notifications } from './notificationTable.ts';

export const notificationRoutes = (app: App) => {
  app.get(
    '/notifications',
    { config: { right: 'member' }, schema: { querystring: notificationsQuery } },
    async ({ member, query }) => listNotifications(member, query),
  );

  app.get(
    '/notifications/unread-count',
    { config: { right: 'member' }, schema: { querystring: unreadCountQuery } },
    async ({ member, query }) => ({ data: await countUnread(member, query.category) }),
  );

  // One that is gone by now counts as read, too.
  app.post(
    '/notifications/:id/read',
    { config: { right: 'member' }, schema: { params: byId } },
    async ({ member, params }) => {
      await inFirm(member, tx => readNotifications(tx, member, eq(notifications.id, params.id)));
      return { data: null };
    },
  );

  app.post('/notifications/read-all', { config: { right: 'member' } }, async ({ member }) => {
    await inFirm(member, tx => readNotifications(tx, member));
    return { data: null };
  });

  app.get('/notifications/preferences', { config: { right: 'member' } }, async ({ member }) => ({
    data: await getNotificationPreferences(member),
  }));

  app.put(
    '/notifications/preferences',
    { config: { right: 'member' }, schema: { body: notificationPreferencesBody } },
    async ({ member, body }) => ({ data: await changeNotificationPreferences(member, body) }),
  );
};
