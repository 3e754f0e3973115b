import multipart from '@fastify/multipart';
import { UPLOAD_MAX_BYTES } from '@morvela/contract/assets';
import type { FastifyRequest } from 'fastify';
import type { App, Routes } from '../http/app.ts';
import { badRequest } from '../http/refusals.ts';
import { storeFile } from './uploads.ts';

/** Routes that take a form with a file. */
export const registerFormRoutes = (app: App, addRoutes: Routes) =>
  app.register(async (forms: App) => {
    await forms.register(multipart, {
      throwFileSizeLimit: false,
      limits: { files: 1, fileSize: UPLOAD_MAX_BYTES.asset, fields: 10, fieldSize: 1000 },
    });
    forms.setErrorHandler(error => {
      throw isBrokenForm(error)
        ? badRequest('The file did not arrive whole. Please upload it again.')
        : error;
    });
    await addRoutes(forms);
  });

/** As its reader tells it, which gives such failures no code. */
const isBrokenForm = (error: unknown) =>
  error instanceof Error && /unexpected end of multipart|^Multipart:/i.test(error.message);

export const storeSentFile = async (request: FastifyRequest, taskId?: string) => {
  const sent = request.isMultipart() ? await request.file() : undefined;
  if (!sent) throw badRequest('Choose a file to upload.');
  const { filename: fileName, mimetype: contentType, file: bytes } = sent;
  return storeFile(request.member, { fileName, contentType, bytes, taskId });
};
