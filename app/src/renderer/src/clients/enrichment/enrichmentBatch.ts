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

/** The clients that are filled in from the portals together, as far as this window has seen them. */
export type EnrichmentBatch = { tracked: ReadonlyMap<string, TrackedClient>; peakPercent: number };

export const EMPTY_BATCH: EnrichmentBatch = { tracked: new Map(), peakPercent: 0 };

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

const percentOf = (tracked: EnrichmentBatch['tracked']) => {
  const finished = [...tracked.values()].filter(({ status }) => !isInFlight(status)).length;
  return tracked.size === 0 ? 0 : Math.min(100, Math.round((finished * 100) / tracked.size));
};

const isBatchComplete = ({ tracked }: EnrichmentBatch) =>
  tracked.size > 0 && [...tracked.values()].every(({ status }) => !isInFlight(status));

/** What the batch is after another look at the list of running ones. The same object where nothing changed. */
export const observeSnapshot = (batch: EnrichmentBatch, clients: readonly Client[]): EnrichmentBatch => {
  const listed = clients.filter(client => client.enrichmentStatus).map(toTracked);
  const isNewRun =
    isBatchComplete(batch) && listed.some(({ id, status }) => isInFlight(status) && !batch.tracked.has(id));
  const from = isNewRun ? EMPTY_BATCH : batch;
  const tracked = new Map(from.tracked);
  for (const client of listed) {
    const known = tracked.get(client.id);
    if ((known || isInFlight(client.status)) && !isSame(known, client)) tracked.set(client.id, client);
  }
  const ids = new Set(listed.map(({ id }) => id));
  for (const client of tracked.values())
    if (!ids.has(client.id) && isInFlight(client.status))
      tracked.set(client.id, { ...client, status: 'SETTLED' });

  const isUnchanged =
    !isNewRun &&
    tracked.size === batch.tracked.size &&
    [...tracked].every(([id, client]) => batch.tracked.get(id) === client);
  return isUnchanged ? batch : { tracked, peakPercent: Math.max(from.peakPercent, percentOf(tracked)) };
};

export const summarizeBatch = (batch: EnrichmentBatch) => {
  const all = [...batch.tracked.values()];
  const done = all.filter(({ status }) => !isInFlight(status)).length;
  const failures = all.filter(({ status }) => status === 'FAILED');
  return {
    total: all.length,
    done,
    remaining: all.length - done,
    failed: failures.length,
    failures,
    // A figure that falls would look like a fault.
    percent: all.length === 0 ? 0 : Math.max(batch.peakPercent, percentOf(batch.tracked)),
    isComplete: isBatchComplete(batch),
  };
};

export const summarizeFinished = (tracked: readonly TrackedClient[]) => {
  const count = (...statuses: TrackedStatus[]) =>
    tracked.filter(({ status }) => statuses.includes(status)).length;
  return { ok: count('COMPLETED', 'SETTLED'), partial: count('PARTIAL'), failed: count('FAILED') };
};
