import { renameChatBody, savedChatsQuery } from '@morvela/contract/assistant';
import { byId } from '@morvela/contract/query';
import type { App } from '../http/app.ts';
import { clearMemory, readMemory } from './memory.ts';
import { endAllTurns } from './runningTurns.ts';
import { deleteChat, listChats, readChat, renameChat } from './savedChats.ts';

/** Questions come over the socket. The answers here have no envelope. */
export const assistantRoutes = (app: App) => {
  const own = { right: 'member' };
  app.addHook('preClose', async () => endAllTurns());

  app.get(
    '/agentic/chat/list',
    { config: own, schema: { querystring: savedChatsQuery } },
    ({ member, query }) => listChats(member, query.limit),
  );
  app.get('/agentic/chat/memory', { config: own }, ({ member }) => readMemory(member));
  app.delete('/agentic/chat/memory', { config: own }, async ({ member }) => {
    await clearMemory(member);
    return {};
  });
  app.get('/agentic/chat/:id/messages', { config: own, schema: { params: byId } }, ({ member, params }) =>
    readChat(member, params.id),
  );
  app.patch(
    '/agentic/chat/:id',
    { config: own, schema: { params: byId, body: renameChatBody } },
    async ({ member, params, body }) => {
      await renameChat(member, params.id, body.title);
      return {};
    },
  );
  app.delete('/agentic/chat/:id', { config: own, schema: { params: byId } }, async ({ member, params }) => {
    await deleteChat(member, params.id);
    return {};
  });
};
