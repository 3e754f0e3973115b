import { presignUploadBody } from '@morvela/contract/assets';
import { renameChatBody, savedChatsQuery } from '@morvela/contract/assistant';
import { byId } from '@morvela/contract/query';
import type { FastifyRequest } from 'fastify';
import { registerFormRoutes } from '../assets/sentFiles.ts';
import { startUpload, takeUpload } from '../assets/uploads.ts';
import type { App } from '../http/app.ts';
import { readFile, receiveFile } from './files/readFile.ts';
import { clearMemory, readMemory } from './memory.ts';
import { endAllTurns } from './runningTurns.ts';
import { deleteChat, listChats, readChat, renameChat } from './savedChats.ts';
import { startLiveTranscription, transcribe } from './speech.ts';

/** Questions come over the socket. Saved chats and memory answer without an envelope. */
export const assistantRoutes = async (app: App) => {
  const own = { right: 'member' } as const;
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

  app.post(
    '/chat/attachments/uploads/presign',
    { config: own, schema: { body: presignUploadBody.omit({ taskId: true }) } },
    async ({ member, body }) => ({ data: await startUpload(member, body, 'chat') }),
  );
  app.post(
    '/chat/attachments/uploads/:id/confirm',
    { config: own, schema: { params: byId } },
    async ({ member, params }) => ({ data: await readFile(member, await takeUpload(member, params.id)) }),
  );
  await registerFormRoutes(app, forms => {
    forms.post('/chat/attachments/extract', { config: own }, request => answerSentFile(request));
    forms.post('/chat/attachments/transcribe', { config: own }, request => transcribe(request));
  });
  app.post('/chat/attachments/transcribe/session', { config: own }, async () => ({
    data: await startLiveTranscription(),
  }));
};

const answerSentFile = async (request: FastifyRequest) => ({
  data: await readFile(request.member, await receiveFile(request)),
});
