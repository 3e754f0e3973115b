import { type PresignedUpload, type PresignUploadBody, UPLOAD_MAX_BYTES } from '@morvela/contract/assets';
import { and, eq } from 'drizzle-orm';
import type { IncomingMessage } from 'node:http';
import type { Readable } from 'node:stream';
import { inFirm, type Tx } from '../database/database.ts';
import type { Member } from '../http/member.ts';
import { badRequest, conflict, notFound, Refusal } from '../http/refusals.ts';
import { attachToTask } from '../tasks/taskAttachments.ts';
import { refuseIfLocked } from '../tasks/taskChanges.ts';
import { findTask } from '../tasks/taskRecords.ts';
import { fileSize, writeFileOnce } from './assetFiles.ts';
import { type Asset, assets } from './assetTable.ts';
import { cleanFileName, mimeTypeOf } from './fileNames.ts';
import { signAddress } from './signedAddresses.ts';

const SENDING_SECONDS = 15 * 60;
const MB = 1024 * 1024;
const MAX_BYTES = UPLOAD_MAX_BYTES.asset;

const tooLarge = () =>
  new Refusal(413, `The file is too large. The limit is ${MAX_BYTES / MB} MB.`, 'FILE_TOO_LARGE');

/** Answers where to send the bytes. Nothing counts as uploaded before `confirmUpload`. */
export const startUpload = async (member: Member, upload: PresignUploadBody): Promise<PresignedUpload> => {
  if (upload.size > MAX_BYTES) throw tooLarge();
  const { id, size, mimeType } = await inFirm(member, tx => expectFile(tx, member, upload));
  const facts = { size: String(size), type: mimeType };
  return {
    uploadId: id,
    uploadUrl: signAddress(`/assets/uploads/${id}`, facts, SENDING_SECONDS),
    headers: { 'content-type': mimeType },
  };
};

const expectFile = async (
  tx: Tx,
  member: Member,
  { fileName, contentType, size, taskId }: PresignUploadBody,
) => {
  if (taskId) refuseIfLocked(await findTask(tx, member, taskId));
  const name = cleanFileName(fileName);
  const [expected] = await tx
    .insert(assets)
    .values({
      firmId: member.firmId,
      fileName: name,
      mimeType: mimeTypeOf(contentType, name),
      size,
      taskId,
      uploadedByUserId: member.userId,
    })
    .returning();
  if (!expected) throw new Error('The upload was not started');
  return expected;
};

/** Takes what was announced and nothing else. The connection itself ends after as many bytes as its length names. */
export const receiveUpload = (
  id: string,
  announced: { size: string; type: string },
  request: IncomingMessage,
) => {
  const { 'content-length': size, 'content-type': type } = request.headers;
  if (size !== announced.size || type !== announced.type)
    throw badRequest('This is not the file that was announced.');
  return writeFileOnce(id, request);
};

/** Makes what arrived a file of the firm. Asked again, it answers the same. */
export const confirmUpload = (member: Member, id: string): Promise<Asset> =>
  inFirm(member, async tx => {
    const ownUpload = and(
      eq(assets.firmId, member.firmId),
      eq(assets.id, id),
      eq(assets.uploadedByUserId, member.userId),
    );
    const [upload] = await tx.select().from(assets).where(ownUpload).for('update');
    if (!upload) throw notFound('This upload no longer exists. Please upload the file again.');
    if (upload.confirmedAt) return upload;
    const size = await fileSize(id);
    if (size === null) throw conflict('The file has not arrived. Please upload it again.');
    const confirmed = { size, confirmedAt: new Date() };
    await tx.update(assets).set(confirmed).where(ownUpload);
    if (upload.taskId)
      await attachToTask(tx, member, upload.taskId, {
        assetKey: id,
        fileName: upload.fileName,
        fileSize: size,
      });
    return { ...upload, ...confirmed };
  });

/** For a file whose bytes come through the backend itself. */
export const storeFile = async (
  member: Member,
  { bytes, ...file }: Omit<PresignUploadBody, 'size'> & { bytes: Readable & { truncated?: boolean } },
) => {
  const { id } = await inFirm(member, tx => expectFile(tx, member, { ...file, size: 0 }));
  await writeFileOnce(id, bytes);
  if (bytes.truncated) throw tooLarge();
  return confirmUpload(member, id);
};
