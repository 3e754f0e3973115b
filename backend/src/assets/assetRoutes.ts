import { presignUploadBody } from '@morvela/contract/assets';
import { byId } from '@morvela/contract/query';
import { exactText } from '@morvela/contract/texts';
import type { FastifyRequest } from 'fastify';
import { z } from 'zod';
import { inFirm } from '../database/database.ts';
import type { App } from '../http/app.ts';
import { assetAddress, OPENED_AT_ONCE_SECONDS } from './assetAddress.ts';
import { findAsset, findShownAsset, toAssetRecord } from './assetRecords.ts';
import { discardFiles } from './discardFiles.ts';
import { defineTimedWork, registerJobs } from '../jobs/jobs.ts';
import { registerFormRoutes, storeSentFile } from './sentFiles.ts';
import { sendAsset } from './sendAsset.ts';
import { checkAddress, signedQuery } from './signedAddresses.ts';
import { confirmUpload, receiveUpload, startUpload } from './uploads.ts';

const uploadAddress = signedQuery.extend({ size: exactText(50), type: exactText(500) });

export const assetRoutes = async (app: App) => {
  app.post(
    '/assets/uploads/presign',
    { config: { right: 'member' }, schema: { body: presignUploadBody } },
    async ({ member, body }) => ({ data: await startUpload(member, body) }),
  );
  app.post(
    '/assets/uploads/:id/confirm',
    { config: { right: 'member' }, schema: { params: byId } },
    async ({ member, params }) => ({ data: toAssetRecord(await confirmUpload(member, params.id)) }),
  );
  app.get(
    '/assets/:id/read-url',
    { config: { right: 'member' }, schema: { params: byId } },
    async ({ member, params }) => {
      const asset = await inFirm(member, tx => findAsset(tx, member, params.id));
      return { data: { url: assetAddress(member, asset, OPENED_AT_ONCE_SECONDS) } };
    },
  );

  // The two signed addresses, which count for as long as the person whom they were made for may use them.
  app.get(
    '/assets/:id/file/*',
    { config: { right: 'public' }, schema: { params: byId, querystring: signedQuery } },
    async (request, reply) => {
      const { params, query } = request;
      const member = await checkAddress(`/assets/${params.id}/file`, query);
      const asset = await inFirm(member, tx => findShownAsset(tx, member, params.id));
      return sendAsset(request, reply, asset);
    },
  );
  await app.register(async (storage: App) => {
    // Bytes of any type go to the disk as they come, whatever a parser would make of them.
    storage.removeAllContentTypeParsers();
    storage.addContentTypeParser('*', (_request, _bytes, done) => done(null));
    storage.put(
      '/assets/uploads/:id',
      { config: { right: 'public' }, schema: { params: byId, querystring: uploadAddress } },
      async ({ params, query, raw }) => {
        await checkAddress(`/assets/uploads/${params.id}`, query);
        await receiveUpload(params.id, query, raw);
        return { data: null };
      },
    );
  });

  await registerFormRoutes(app, forms => {
    forms.post(
      '/assets/upload',
      { config: { right: 'member' }, schema: { querystring: z.object({ taskId: z.uuid().optional() }) } },
      request => answerSentFile(request, request.query.taskId),
    );
  });

  registerJobs(defineTimedWork('discard-files', '20 * * * *', discardFiles));
};

const answerSentFile = async (request: FastifyRequest, taskId?: string) => ({
  data: toAssetRecord(await storeSentFile(request, taskId)),
});
