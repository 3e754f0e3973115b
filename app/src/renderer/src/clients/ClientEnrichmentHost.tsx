import { useEffect, useRef } from 'react';
import { lateScreen } from '../loading/screen.tsx';
import { clientsTexts } from '../locales/enClients.ts';
import { useToast } from '../notices/useToast.ts';
import { baseApi } from '../requests/baseApi.ts';
import { useAppDispatch } from '../store/storeHooks.ts';
import { summarizeFinished } from './enrichment/enrichmentBatch.ts';
import { useEnrichmentWatcher } from './enrichment/useEnrichmentWatcher.ts';

const CLEAN_COMPLETE_LINGER_MS = 6000;

const ImportProgressPanel = lateScreen(() =>
  import('./enrichment/ImportProgressPanel.tsx').then(file => file.ImportProgressPanel),
);

/** Shows on every screen how far the portals have got with new clients, and says once how it ended. */
export const ClientEnrichmentHost = () => {
  const { t } = clientsTexts;
  const toast = useToast();
  const dispatch = useAppDispatch();
  const watch = useEnrichmentWatcher();
  const { isWatching, isComplete, failed, tracked, total, dismiss } = watch;

  const wasWatching = useRef(false);
  useEffect(() => {
    if (wasWatching.current && !isWatching) dispatch(baseApi.util.invalidateTags(['Client']));
    wasWatching.current = isWatching;
  }, [dispatch, isWatching]);

  const isAnnounced = useRef(false);
  useEffect(() => {
    if (isComplete && !isAnnounced.current) {
      const ended = summarizeFinished({ tracked, total });
      if (ended.failed + ended.partial > 0) toast.warning(t('enrichment.importPanel.summary', ended));
      else toast.success(t('enrichment.importPanel.summaryClean', ended));
    }
    isAnnounced.current = isComplete;
  }, [isComplete, tracked, total, t, toast]);

  const isClean = isComplete && failed === 0;
  const close = useRef(dismiss);
  useEffect(() => {
    close.current = dismiss;
  });
  useEffect(() => {
    if (!isClean) return undefined;
    const end = setTimeout(() => close.current(), CLEAN_COMPLETE_LINGER_MS);
    return () => clearTimeout(end);
  }, [isClean]);

  return tracked.length > 0 && <ImportProgressPanel {...watch} />;
};
