import { isInFlight, type TrackedClient } from './enrichmentBatch.ts';
import { resolveEnrichmentReason } from './enrichmentReasons.ts';

export type FailedClient = Pick<TrackedClient, 'id' | 'name' | 'status' | 'errorCode' | 'errorText'>;
export type SkipReason = 'credentials' | 'unknown' | 'notRetryable' | 'inFlight';

/** Why a client is left out when many are tried again; nothing for one that is tried. */
export const skipReasonFor = ({ status, errorCode, errorText }: FailedClient): SkipReason | undefined => {
  if (isInFlight(status)) return 'inFlight';
  if (status !== 'FAILED') return 'notRetryable';
  const reason = resolveEnrichmentReason(errorCode, errorText);
  if (reason?.needsCredentialFix) return 'credentials';
  if (!errorCode || !reason || reason.code === 'UNKNOWN') return 'unknown';
  return reason.isManualRetry ? undefined : 'notRetryable';
};

export const planRetry = <One extends FailedClient>(clients: readonly One[]) => {
  const judged = clients.map(client => ({ client, reason: skipReasonFor(client) }));
  return {
    retryable: judged.filter(({ reason }) => !reason).map(({ client }) => client),
    skipped: judged.flatMap(({ client, reason }) => (reason ? [{ client, reason }] : [])),
  };
};

export type RetryProgress = { done: number; total: number; failed: number };

/** Works through the items, a few at a time. One that fails is counted and holds up nothing. */
export const runWithConcurrency = async <Item>(
  items: readonly Item[],
  limit: number,
  worker: (item: Item) => Promise<unknown>,
  onProgress: (progress: RetryProgress) => void,
): Promise<RetryProgress> => {
  const progress = { done: 0, total: items.length, failed: 0 };
  const left = [...items];
  const work = async () => {
    for (let item = left.shift(); item !== undefined; item = left.shift()) {
      await worker(item).catch(() => (progress.failed += 1));
      progress.done += 1;
      onProgress({ ...progress });
    }
  };
  await Promise.all(Array.from({ length: Math.max(1, Math.min(limit, items.length)) }, work));
  return progress;
};
