import type { Client, EnrichmentStatus } from '@morvela/contract/clients';
import { isEnrichmentInFlight } from '@morvela/contract/clients';

/** "SETTLED": left the list of running ones before anybody saw how it ended. */
export type TrackedStatus = EnrichmentStatus | 'SETTLED';

export type TrackedClient = {
  id: string;
  name: string;
  status: TrackedStatus;
  errorCode?: string;
  errorText?: string;
  canEdit?: boolean;
  isManual: boolean;
};

/** The clients that are filled in from the portals together. Of many at once, the window is shown only some. */
export type EnrichmentBatch = {
  tracked: ReadonlyMap<string, TrackedClient>;
  /** Those that are still to end and were not shown. */
  unseen: number;
  total: number;
  /** Ended before this batch was seen. */
  earlier: ReadonlySet<string>;
  peakPercent: number;
};

export const EMPTY_BATCH: EnrichmentBatch = {
  tracked: new Map(),
  unseen: 0,
  total: 0,
  earlier: new Set(),
  peakPercent: 0,
};

export const isInFlight = (status: TrackedStatus) => status !== 'SETTLED' && isEnrichmentInFlight(status);

export const toTracked = (client: Client): TrackedClient => ({
  id: client.id,
  name: client.name || client.pan || 'Client',
  status: client.enrichmentStatus ?? 'SETTLED',
  errorCode: client.enrichmentErrorCode,
  errorText: client.enrichmentError,
  canEdit: client.canEdit,
  isManual: client.source === 'MANUAL',
});

const isSame = (a: TrackedClient | undefined, b: TrackedClient) => JSON.stringify(a) === JSON.stringify(b);

type Counts = Pick<EnrichmentBatch, 'tracked' | 'unseen' | 'total'>;

const remainingOf = ({ tracked, unseen }: Counts) =>
  unseen + [...tracked.values()].filter(({ status }) => isInFlight(status)).length;

const percentOf = (batch: Counts) =>
  batch.total === 0 ? 0 : Math.round(((batch.total - remainingOf(batch)) * 100) / batch.total);

const isBatchComplete = (batch: EnrichmentBatch) => batch.total > 0 && remainingOf(batch) === 0;

/**
 * What the batch is after another look at the running ones, of which there are so many, and at those that ended lately.
 * The same object where nothing changed.
 */
export const observeSnapshot = (
  batch: EnrichmentBatch,
  clients: readonly Client[],
  inFlightCount = 0,
): EnrichmentBatch => {
  const listed = clients.filter(client => client.enrichmentStatus).map(toTracked);
  const running = listed.filter(({ status }) => isInFlight(status));
  const isNewRun = isBatchComplete(batch) && running.some(({ id }) => !batch.tracked.has(id));
  const from = isNewRun ? EMPTY_BATCH : batch;
  const earlier =
    from.total > 0 ? from.earlier : new Set(listed.filter(one => !running.includes(one)).map(({ id }) => id));
  const unseen = Math.max(0, inFlightCount - running.length);
  const tracked = new Map(from.tracked);
  for (const client of listed) {
    const known = tracked.get(client.id);
    const belongs = known || isInFlight(client.status) || (from.unseen > 0 && !earlier.has(client.id));
    if (belongs && !isSame(known, client)) tracked.set(client.id, client);
  }
  const ids = new Set(listed.map(({ id }) => id));
  for (const client of tracked.values())
    if (!ids.has(client.id) && isInFlight(client.status)) {
      // Among many it may have made room for another one, and is counted with the unseen.
      if (unseen > 0) tracked.delete(client.id);
      else tracked.set(client.id, { ...client, status: 'SETTLED' });
    }

  const isUnchanged =
    !isNewRun &&
    unseen === batch.unseen &&
    tracked.size === batch.tracked.size &&
    [...tracked].every(([id, client]) => batch.tracked.get(id) === client);
  if (isUnchanged) return batch;
  const counts = { tracked, unseen, total: Math.max(from.total, tracked.size + unseen) };
  return { ...counts, earlier, peakPercent: Math.max(from.peakPercent, percentOf(counts)) };
};

export const summarizeBatch = (batch: EnrichmentBatch) => {
  const { tracked, total } = batch;
  const remaining = remainingOf(batch);
  const failures = [...tracked.values()].filter(({ status }) => status === 'FAILED');
  return {
    total,
    done: total - remaining,
    remaining,
    failed: failures.length,
    failures,
    // A figure that falls would look like a fault.
    percent: Math.max(batch.peakPercent, percentOf(batch)),
    isComplete: isBatchComplete(batch),
  };
};

/** How a complete batch ended. */
export const summarizeFinished = ({
  tracked,
  total,
}: {
  tracked: readonly TrackedClient[];
  total: number;
}) => {
  const count = (wanted: TrackedStatus) => tracked.filter(({ status }) => status === wanted).length;
  const [partial, failed] = [count('PARTIAL'), count('FAILED')];
  return { ok: total - partial - failed, partial, failed };
};
