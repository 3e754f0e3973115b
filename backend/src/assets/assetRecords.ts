import type { AssetRecord } from '@morvela/contract/assets';
import { and, eq, isNotNull } from 'drizzle-orm';
import { inFirm, type Tx } from '../database/database.ts';
import type { Member } from '../http/member.ts';
import { notFound } from '../http/refusals.ts';
import { findTask } from '../tasks/taskRecords.ts';
import { type Asset, assets } from './assetTable.ts';

/** A file that this person may open. */
export const findAsset = async (tx: Tx, member: Member, id: string): Promise<Asset> => {
  const [asset] = await tx
    .select()
    .from(assets)
    .where(and(eq(assets.firmId, member.firmId), eq(assets.id, id), isNotNull(assets.confirmedAt)));
  if (!asset) throw notFound('This file no longer exists.');
  if (asset.taskId) await findTask(tx, member, asset.taskId);
  return asset;
};

/** For whoever holds an address that was signed for it. */
export const findSignedAsset = async (firmId: string, id: string): Promise<Asset> => {
  const [asset] = await inFirm({ firmId }, tx =>
    tx
      .select()
      .from(assets)
      .where(and(eq(assets.firmId, firmId), eq(assets.id, id))),
  );
  if (!asset) throw notFound('This file no longer exists.');
  return asset;
};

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
