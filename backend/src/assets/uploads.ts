import {
  type PresignedUpload,
  type PresignUploadBody,
  UPLOAD_MAX_BYTES,
  type UploadKind,
} from '@morvela/contract/assets';
import { and, eq, isNull } from 'drizzle-orm';
import type { IncomingMessage } from 'node:http';
import type { Readable } from 'node:stream';
import { buffer } from 'node:stream/consumers';
import { refuseWithoutRoom } from '../dataFolder.ts';
import { inFirm, type Tx } from '../database/database.ts';
import type { Member } from '../http/member.ts';
import { badRequest, conflict, notFound, Refusal } from '../http/refusals.ts';
import { fileStore } from '../files/fileStore.ts';
import { type Asset, assets } from './assetTable.ts';
import { cleanFileName, mimeTypeOf } from './fileNames.ts';
import { signAddress } from './signedAddresses.ts';
import { taskFiles } from './taskFiles.ts';

const SENDING_SECONDS = 15 * 60;
const MB = 1024 * 1024;

export const tooLarge = (kind: UploadKind = 'asset') =>
  new Refusal(
    413,
    `The file is too large. The limit is ${UPLOAD_MAX_BYTES[kind] / MB} MB.`,
    'FILE_TOO_LARGE',
  );

/** Answers where to send the bytes. Nothing counts as uploaded before `confirmUpload`. */
export const startUpload = async (
  member: Member,
  upload: PresignUploadBody,
  kind: UploadKind = 'asset',
): Promise<PresignedUpload> => {
  if (upload.size > UPLOAD_MAX_BYTES[kind]) throw tooLarge(kind);
  const { direct } = fileStore();
  if (!direct) await refuseWithoutRoom(upload.size);
  const { id, size, mimeType } = await inFirm(member, tx => expectFile(tx, member, upload));
  const facts = { size: String(size), type: mimeType };
  return {
    uploadId: id,
    uploadUrl: direct
      ? await direct.forSending(id, { size, mimeType })
      : signAddress(member, `/assets/uploads/${id}`, facts, SENDING_SECONDS),
    headers: { 'content-type': mimeType },
  };
};

const expectFile = async (
  tx: Tx,
  member: Member,
  { fileName, contentType, size, taskId }: PresignUploadBody,
) => {
  if (taskId) await taskFiles().expect(tx, member, taskId);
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
  return fileStore().write(id, request);
};

const ownUploadOf = ({ firmId, userId }: Member, id: string) =>
  and(eq(assets.firmId, firmId), eq(assets.id, id), eq(assets.uploadedByUserId, userId));

const gone = () => notFound('This upload no longer exists. Please upload the file again.');

/** What a person announced, and the size that has come. No transaction is open while the store is asked. */
const findArrived = async (member: Member, id: string) => {
  const [upload] = await inFirm(member, tx => tx.select().from(assets).where(ownUploadOf(member, id)));
  if (!upload) throw gone();
  const size = upload.confirmedAt ? upload.size : await fileStore().settle(id, upload.size);
  if (size === null) throw conflict('The file has not arrived. Please upload it again.');
  return { ...upload, size };
};

/** Makes what arrived a file of the firm. Asked again, it answers the same. */
export const confirmUpload = async (member: Member, id: string): Promise<Asset> => {
  const { size } = await findArrived(member, id);
  return inFirm(member, async tx => {
    const ownUpload = ownUploadOf(member, id);
    const [upload] = await tx.select().from(assets).where(ownUpload).for('update');
    if (!upload) throw gone();
    if (upload.confirmedAt) return upload;
    const confirmed = { size, confirmedAt: new Date() };
    await tx.update(assets).set(confirmed).where(ownUpload);
    if (upload.taskId)
      await taskFiles().add(tx, member, upload.taskId, {
        assetKey: id,
        fileName: upload.fileName,
        fileSize: size,
      });
    return { ...upload, ...confirmed };
  });
};

/** Hands over what arrived and keeps nothing of it. A file of the firm is never taken. */
export const takeUpload = async (member: Member, id: string) => {
  const { fileName, mimeType, confirmedAt } = await findArrived(member, id);
  if (confirmedAt) throw gone();
  const unconfirmed = and(ownUploadOf(member, id), isNull(assets.confirmedAt));
  const taken = await inFirm(member, tx => tx.delete(assets).where(unconfirmed).returning());
  if (taken.length === 0) throw gone();
  const bytes = await buffer(await fileStore().read(id));
  await fileStore().remove(id);
  return { fileName, mimeType, bytes };
};

/** For a file whose bytes come through the backend itself. */
export const storeFile = async (
  member: Member,
  { bytes, ...file }: Omit<PresignUploadBody, 'size'> & { bytes: Readable & { truncated?: boolean } },
) => {
  if (!fileStore().direct) await refuseWithoutRoom();
  const { id } = await inFirm(member, tx => expectFile(tx, member, { ...file, size: 0 }));
  await fileStore().write(id, bytes);
  if (bytes.truncated) throw tooLarge();
  return confirmUpload(member, id);
};
