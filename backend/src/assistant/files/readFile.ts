import { UPLOAD_MAX_BYTES } from '@morvela/contract/assets';
import type { ExtractedText } from '@morvela/contract/assistant';
import type { FastifyRequest } from 'fastify';
import type { Member } from '../../http/member.ts';
import { badRequest } from '../../http/refusals.ts';
import { tooLarge } from '../../assets/uploads.ts';
import { openLanguageModel } from '../languageModel.ts';
import { extractText } from './extractText.ts';
import type { SentFile } from './textOfFile.ts';

/** What a file says, for the assistant. The file itself is not kept. */
export const readFile = async (member: Member, file: SentFile): Promise<ExtractedText> => {
  const text = file.mimeType.startsWith('image/') ? '' : await extractText(member, file);
  if (text || !isPicture(file)) return { text };
  const { readPicture } = await openLanguageModel();
  return { text: (await readPicture?.(file)) ?? '' };
};

/** A PDF without a text is a scan. */
const isPicture = ({ mimeType }: SentFile) => mimeType.startsWith('image/') || mimeType === 'application/pdf';

/** A file that came in a form. */
export const receiveFile = async (request: FastifyRequest): Promise<SentFile> => {
  const limits = { fileSize: UPLOAD_MAX_BYTES.chat };
  const sent = request.isMultipart() ? await request.file({ limits }) : undefined;
  if (!sent) throw badRequest('Choose a file to upload.');
  const bytes = await sent.toBuffer();
  if (sent.file.truncated) throw tooLarge('chat');
  return { fileName: sent.filename, mimeType: sent.mimetype, bytes };
};
