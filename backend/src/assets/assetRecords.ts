import type { AssetRecord } from '@morvela/contract/assets';
import { and, eq, isNotNull } from 'drizzle-orm';
import type { Tx } from '../database/database.ts';
import type { Member } from '../http/member.ts';
import { notFound } from '../http/refusals.ts';
import { type Asset, assets } from './assetTable.ts';
import { taskFiles } from './taskFiles.ts';

/** A file that this person may ask for: one of a task that they see, or one that they uploaded themselves. */
export const findAsset = async (tx: Tx, member: Member, id: string): Promise<Asset> => {
  const asset = await findShownAsset(tx, member, id);
  if (!asset.taskId && asset.uploadedByUserId !== member.userId) throw gone();
  return asset;
};

/** For whom a record has shown the file, with an address that is signed. A task's file is shown with the task alone. */
export const findShownAsset = async (tx: Tx, member: Member, id: string): Promise<Asset> => {
  const [asset] = await tx
    .select()
    .from(assets)
    .where(and(eq(assets.firmId, member.firmId), eq(assets.id, id), isNotNull(assets.confirmedAt)));
  if (!asset) throw gone();
  if (asset.taskId) await taskFiles().see(tx, member, asset.taskId);
  return asset;
};

const gone = () => notFound('This file no longer exists.');

/** Its bytes follow once this is safe. */
export const deleteAsset = (tx: Tx, firmId: string, id: string) =>
  tx.delete(assets).where(and(eq(assets.firmId, firmId), eq(assets.id, id)));

export const toAssetRecord = ({ id, fileName, mimeType, size }: Asset): AssetRecord => ({
  id,
  key: id,
  fileName,
  mimeType,
  size,
});
