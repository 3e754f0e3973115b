import { useMemo, useRef, useState } from 'react';
import { useSyncClientEnrichmentMutation } from '../clientsApi.ts';
import { type FailedClient, planRetry, type RetryProgress, runWithConcurrency } from './retryPlan.ts';

const RETRY_CONCURRENCY = 2;

/** Has the portals asked again for every client that may succeed without a look. */
export const useRetryFailedEnrichment = (clients: readonly FailedClient[]) => {
  const [syncEnrichment] = useSyncClientEnrichmentMutation();
  const plan = useMemo(() => planRetry(clients), [clients]);
  const [state, setState] = useState<{ isRunning: boolean; progress?: RetryProgress }>({ isRunning: false });
  const isTaken = useRef(false);

  const start = async () => {
    const { retryable } = plan;
    if (retryable.length === 0 || isTaken.current) return;
    isTaken.current = true;
    setState({ isRunning: true, progress: { done: 0, total: retryable.length, failed: 0 } });
    const progress = await runWithConcurrency(
      retryable,
      RETRY_CONCURRENCY,
      ({ id }) => syncEnrichment(id).unwrap(),
      made => setState({ isRunning: true, progress: made }),
    );
    isTaken.current = false;
    setState({ isRunning: false, progress });
  };
  return { plan, ...state, isFinished: !state.isRunning && state.progress !== undefined, start };
};

export type FailedRetry = ReturnType<typeof useRetryFailedEnrichment>;
