import { CANNOT_HEAR, LONGEST_RECORDING_BYTES, type Transcript } from '@morvela/contract/assistant';
import type { FastifyRequest } from 'fastify';
import { badRequest, Refusal } from '../http/refusals.ts';
import { openLanguageModel } from './languageModel.ts';

/** The recording is not kept. */
export const transcribe = async (request: FastifyRequest): Promise<{ data: Transcript }> => {
  const { transcribe: write } = await openLanguageModel();
  if (!write) throw cannotHear();
  const limits = { fileSize: LONGEST_RECORDING_BYTES };
  const sent = request.isMultipart() ? await request.file({ limits }) : undefined;
  if (!sent) throw badRequest('Send the recording as the file "audio".');
  const bytes = await sent.toBuffer();
  if (sent.file.truncated) throw badRequest('This recording is too long.');
  const text = await write(new Uint8Array(bytes));
  return { data: { text: text.trim() } };
};

export const startLiveTranscription = async () => {
  const { startLiveTranscription: start } = await openLanguageModel();
  if (!start) throw cannotHear();
  return { token: await start() };
};

const cannotHear = () =>
  new Refusal(422, 'KIRU can’t understand speech here. Please type your question.', CANNOT_HEAR);
