import type { Asset } from './assetTable.ts';
import { signAddress } from './signedAddresses.ts';

/** For an address that is opened at once. */
export const OPENED_AT_ONCE_SECONDS = 15 * 60;
/** For one that a record carries: a task's page may stay open for half a working day. */
const IN_RECORD_SECONDS = 6 * 3600;

/** Where anybody may read the file for a while, without signing in. */
export const assetAddress = (
  { firmId, id, fileName }: Pick<Asset, 'firmId' | 'id' | 'fileName'>,
  lifeSeconds = IN_RECORD_SECONDS,
) => signAddress(`/assets/${id}/file`, { firm: firmId }, lifeSeconds, `/${encodeURIComponent(fileName)}`);
