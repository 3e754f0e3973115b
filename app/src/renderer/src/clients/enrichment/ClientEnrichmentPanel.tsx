import { type Client, type EnrichmentStatus, isEnrichmentInFlight } from '@morvela/contract/clients';
import { Alert, Button, StatusPill, type StatusTone } from '@morvela/ui';
import { RefreshCw } from 'lucide-react';
import { formatDateTime } from '../../formatters/dates.ts';
import { clientsTexts } from '../../locales/enClients.ts';
import { toasts } from '../../notices/toasts.ts';
import { useSyncClientEnrichmentMutation } from '../clientsApi.ts';
import { enrichmentReasonText } from './enrichmentReasons.ts';

const RUN_INTENT: Record<EnrichmentStatus, StatusTone> = {
  QUEUED: 'neutral',
  PENDING: 'neutral',
  IN_PROGRESS: 'primary',
  COMPLETED: 'success',
  PARTIAL: 'warning',
  FAILED: 'danger',
};

/** How the last visit to the portals went for a client, and the way to another one. */
export const ClientEnrichmentPanel = ({ client }: { client: Client }) => {
  const { t } = clientsTexts;
  const [syncClient, { isLoading }] = useSyncClientEnrichmentMutation();
  const { enrichmentStatus: status, enrichmentErrorCode, enrichmentError, enrichedAt } = client;
  if (!status || client.source === 'MANUAL') return null;

  const isInFlight = isEnrichmentInFlight(status);
  const reason = enrichmentReasonText(enrichmentErrorCode, enrichmentError, isInFlight);
  const refresh = async () => {
    const { error } = await syncClient(client.id);
    if (!error) toasts.info(t('enrichment.refreshQueued'));
  };
  return (
    <section className="grid shrink-0 gap-3 rounded-lg border bg-surface-card p-4">
      <div className="flex flex-wrap items-center gap-2">
        <h2 className="m-0 text-[13px] font-semibold text-neutral-900">{t('enrichment.panel.title')}</h2>
        <StatusPill size="sm" status={RUN_INTENT[status]}>
          {t(`enrichment.status.${status}`)}
        </StatusPill>
        {client.canEdit && (
          <Button
            size="small"
            className="ml-auto"
            disabled={isInFlight}
            loading={isLoading}
            icon={<RefreshCw size={13} className={isInFlight ? 'animate-spin' : ''} />}
            onClick={() => void refresh()}
          >
            {t('enrichment.refresh')}
          </Button>
        )}
      </div>
      {reason && (
        <Alert
          type={status === 'FAILED' ? 'error' : 'warning'}
          message={reason.title}
          description={
            <>
              {reason.detail} {reason.retryNote && <strong>{reason.retryNote} </strong>}
              {reason.action}
            </>
          }
        />
      )}
      <p className="m-0 flex flex-wrap gap-x-4 text-xs text-neutral-500">
        {client.gstin ? (
          <span>
            {t('enrichment.panel.gstinLabel')}{' '}
            <span className="font-mono text-neutral-900">{client.gstin}</span>
          </span>
        ) : (
          <span>{t('enrichment.panel.gstinUnresolved')}</span>
        )}
        {enrichedAt && <span>{t('enrichment.panel.lastRun', { when: formatDateTime(enrichedAt) })}</span>}
      </p>
    </section>
  );
};
