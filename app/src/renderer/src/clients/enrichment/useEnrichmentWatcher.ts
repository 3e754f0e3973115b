import { isEnrichmentInFlight } from '@morvela/contract/clients';
import { useMemo, useState } from 'react';
import { useGetClientsQuery } from '../clientsApi.ts';
import { EMPTY_BATCH, observeSnapshot, summarizeBatch } from './enrichmentBatch.ts';

export const ENRICHMENT_POLL_MS = 8000;

const IN_FLIGHT = { inFlightOnly: true };

/** Follows the clients whose details are on their way from the portals, as one batch. Asks only while there are any. */
export const useEnrichmentWatcher = () => {
  const [isWatching, setIsWatching] = useState(false);
  const { data } = useGetClientsQuery(IN_FLIGHT, { pollingInterval: isWatching ? ENRICHMENT_POLL_MS : 0 });
  const [seen, setSeen] = useState<typeof data>();
  const [batch, setBatch] = useState(EMPTY_BATCH);
  if (data && data !== seen) {
    setSeen(data);
    setBatch(observeSnapshot(batch, data.data, data.meta.total));
    setIsWatching(data.data.some(({ enrichmentStatus }) => isEnrichmentInFlight(enrichmentStatus)));
  }
  const summary = useMemo(
    () => ({ ...summarizeBatch(batch), tracked: [...batch.tracked.values()] }),
    [batch],
  );
  return { ...summary, isWatching, dismiss: () => setBatch(EMPTY_BATCH) };
};

export type EnrichmentWatch = ReturnType<typeof useEnrichmentWatcher>;
