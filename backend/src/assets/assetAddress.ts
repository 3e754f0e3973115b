import type { Member } from '../http/member.ts';
import type { Asset } from './assetTable.ts';
import { signAddress } from './signedAddresses.ts';

/** For an address that is opened at once. */
export const OPENED_AT_ONCE_SECONDS = 15 * 60;
/** For one that a record carries: a task's page may stay open for half a working day. */
const IN_RECORD_SECONDS = 6 * 3600;

/** Where this person may read the file for a while, without signing in. */
export const assetAddress = (
  member: Member,
  { id, fileName }: Pick<Asset, 'id' | 'fileName'>,
  lifeSeconds = IN_RECORD_SECONDS,
) => signAddress(member, `/assets/${id}/file`, {}, lifeSeconds, `/${encodeURIComponent(fileName)}`);
