import { LEAVE_POLICY_MAX_BYTES, type LeavePolicyDocument } from '@morvela/contract/leave';
import { and, eq } from 'drizzle-orm';
import { assetAddress } from '../../assets/assetAddress.ts';
import { deleteAsset } from '../../assets/assetRecords.ts';
import { type Asset, assets } from '../../assets/assetTable.ts';
import { inFirm, type Tx } from '../../database/database.ts';
import { takeTurn } from '../../database/takeTurn.ts';
import type { Member } from '../../http/member.ts';
import { badRequest } from '../../http/refusals.ts';
import { members } from '../../users/userTables.ts';
import { leavePolicies } from '../leaveTables.ts';

const DOCUMENT_NAME = /\.(?:pdf|docx?|txt)$/i;

const NO_POLICY: LeavePolicyDocument = { isAvailable: false, fileName: '', size: 0, downloadUrl: '' };

export const getLeavePolicy = (member: Member) => inFirm(member, tx => readLeavePolicy(tx, member));

const readLeavePolicy = async (tx: Tx, member: Member): Promise<LeavePolicyDocument> => {
  const [policy] = await tx
    .select({ file: assets, uploadedByName: members.name })
    .from(leavePolicies)
    .innerJoin(assets, and(eq(assets.firmId, leavePolicies.firmId), eq(assets.id, leavePolicies.assetId)))
    .leftJoin(members, and(eq(members.firmId, assets.firmId), eq(members.userId, assets.uploadedByUserId)))
    .where(eq(leavePolicies.firmId, member.firmId));
  if (!policy) return NO_POLICY;
  const { file, uploadedByName } = policy;
  return {
    isAvailable: true,
    fileName: file.fileName,
    size: file.size,
    uploadedAt: file.createdAt.toISOString(),
    uploadedByName: uploadedByName ?? undefined,
    downloadUrl: assetAddress(member, file),
  };
};

/** Takes the place of the one before. A file that is none is not kept. */
export const publishLeavePolicy = async (member: Member, file: Asset) => {
  const fault = faultOf(file);
  if (fault) {
    await inFirm(member, tx => deleteAsset(tx, member.firmId, file.id));
    throw badRequest(fault);
  }
  return inFirm(member, async tx => {
    await discardPolicy(tx, member);
    await tx.insert(leavePolicies).values({ firmId: member.firmId, assetId: file.id });
    return readLeavePolicy(tx, member);
  });
};

const faultOf = ({ fileName, size }: Asset) => {
  if (!DOCUMENT_NAME.test(fileName)) return 'The policy must be a PDF, Word or plain text document.';
  if (size > LEAVE_POLICY_MAX_BYTES) return 'The policy document must be 10MB or smaller.';
  return size === 0 ? 'This document is empty.' : undefined;
};

export const removeLeavePolicy = (member: Member) =>
  inFirm(member, async tx => {
    await discardPolicy(tx, member);
    return null;
  });

const discardPolicy = async (tx: Tx, { firmId }: Member) => {
  await takeTurn(tx, firmId, 'leave-policy');
  const [policy] = await tx.delete(leavePolicies).where(eq(leavePolicies.firmId, firmId)).returning();
  if (policy) await deleteAsset(tx, firmId, policy.assetId);
};
