import {
  messagesQuery,
  presenceBody,
  recipientsQuery,
  sendMessageBody,
  threadsQuery,
} from '@morvela/contract/chat';
import { byId } from '@morvela/contract/query';
import type { App } from '../http/app.ts';
import { listMessages, markThreadRead, readMessage } from './chatMessages.ts';
import { listThreads } from './chatThreads.ts';
import { findPresence } from './presence.ts';
import { listRecipients } from './recipients.ts';
import { sendMessage } from './sendMessage.ts';

export const chatRoutes = (app: App) => {
  app.post(
    '/chat/presence',
    { config: { right: ['inbox:view', 'inbox:huddle:use'] }, schema: { body: presenceBody } },
    async ({ member, body }) => ({ data: await findPresence(member, body.userIds) }),
  );

  app.get(
    '/chat/threads',
    { config: { right: 'inbox:view' }, schema: { querystring: threadsQuery } },
    async ({ member, query }) => ({ data: await listThreads(member, query) }),
  );

  app.get(
    '/chat/recipients',
    {
      config: { right: 'inbox:client:send', screen: 'inbox:view' },
      schema: { querystring: recipientsQuery },
    },
    async ({ member, query }) => ({ data: { recipients: await listRecipients(member, query) } }),
  );

  app.get(
    '/chat/threads/:id/messages',
    { config: { right: 'inbox:view' }, schema: { params: byId, querystring: messagesQuery } },
    async ({ member, params, query }) => ({ data: await listMessages(member, params.id, query) }),
  );

  app.patch(
    '/chat/threads/:id/read',
    { config: { right: 'inbox:view' }, schema: { params: byId } },
    async ({ member, params }) => {
      await markThreadRead(member, params.id);
      return { data: null };
    },
  );

  app.get(
    '/chat/messages/:id',
    { config: { right: 'inbox:view' }, schema: { params: byId } },
    async ({ member, params }) => ({ data: await readMessage(member, params.id) }),
  );

  app.post(
    '/chat/messages',
    { config: { right: 'inbox:client:send', screen: 'inbox:view' }, schema: { body: sendMessageBody } },
    async ({ member, body }) => ({ data: await sendMessage(member, body) }),
  );
};
