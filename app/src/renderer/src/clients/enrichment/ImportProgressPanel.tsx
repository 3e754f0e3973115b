import { PERMISSIONS } from '@morvela/contract/permissions';
import { Button, cn, ProgressBar, StatusPill } from '@morvela/ui';
import {
  ChevronDown,
  ChevronUp,
  CircleAlert,
  CircleCheck,
  Clock,
  LoaderCircle,
  type LucideIcon,
  TriangleAlert,
  X,
} from 'lucide-react';
import { memo, useCallback, useMemo, useRef, useState } from 'react';
import { useLeavingNavigate } from '../../forms/leaving.ts';
import { clientsTexts } from '../../locales/enClients.ts';
import { NAV_PATHS } from '../../navigation/navPaths.ts';
import { useToast } from '../../notices/useToast.ts';
import { usePermissions } from '../../permissions/usePermissions.ts';
import { path } from '../../requests/baseApi.ts';
import { DockPortal } from '../../widgets/floatingDock.tsx';
import { useSyncClientEnrichmentMutation } from '../clientsApi.ts';
import { summarizeFinished } from './enrichmentBatch.ts';
import { EnrichmentFailuresModal } from './EnrichmentFailuresModal.tsx';
import { enrichmentReasonText } from './enrichmentReasons.ts';
import { buildImportRows, IMPORT_ROWS_PAGE_SIZE, type ImportRow, type ImportRowKind } from './importRows.ts';
import type { EnrichmentWatch } from './useEnrichmentWatcher.ts';
import { useRetryFailedEnrichment } from './useRetryFailedEnrichment.ts';

/** The clients that are being filled in from the portals, with what can be done for each that failed. */
export const ImportProgressPanel = (watch: EnrichmentWatch) => {
  const { t } = clientsTexts;
  const { tracked, total, done, failed, percent, isComplete, dismiss } = watch;
  const [isExpanded, setIsExpanded] = useState(true);
  const [isRetryOpen, setIsRetryOpen] = useState(false);
  const failures = useMemo(
    () =>
      tracked.filter(client => client.status === 'FAILED' && !client.isManual && client.canEdit !== false),
    [tracked],
  );
  const retry = useRetryFailedEnrichment(failures);
  const ended = summarizeFinished({ tracked, total });
  return (
    <DockPortal order={3}>
      <section
        aria-label={t('enrichment.importPanel.region')}
        className="flex max-h-[calc(100vh-168px)] w-full min-w-64 flex-col rounded-lg border bg-surface-card shadow-lg"
      >
        <header className="flex items-center gap-2 px-4 pt-3 pb-2">
          <h2 className="m-0 min-w-0 flex-1 truncate text-[13px] font-semibold text-neutral-900">
            {isComplete
              ? t('enrichment.importPanel.titleDone', { total })
              : t('enrichment.importPanel.title', { done, total })}
          </h2>
          {failed > 0 && (
            <StatusPill status="danger" size="sm">
              {t('enrichment.importPanel.failedChip', { count: failed })}
            </StatusPill>
          )}
          <Button
            size="small"
            variant="text"
            aria-expanded={isExpanded}
            aria-label={t(isExpanded ? 'enrichment.importPanel.collapse' : 'enrichment.importPanel.expand')}
            icon={isExpanded ? <ChevronDown size={15} /> : <ChevronUp size={15} />}
            onClick={() => setIsExpanded(!isExpanded)}
          />
          {isComplete && (
            <Button
              size="small"
              variant="text"
              aria-label={t('enrichment.importPanel.dismiss')}
              icon={<X size={15} />}
              onClick={dismiss}
            />
          )}
        </header>
        <ProgressBar
          className="px-4 leading-none"
          aria-label={t('enrichment.importPanel.progressAria', { percent })}
          percent={percent}
          showInfo={false}
          size={{ height: 4 }}
          strokeColor={isComplete && failed > 0 ? 'var(--color-warning-500)' : 'var(--color-primary-600)'}
        />
        {isComplete && (
          <p aria-live="polite" className="m-0 px-4 pt-2 text-xs text-neutral-600">
            {ended.failed + ended.partial > 0
              ? t('enrichment.importPanel.summary', ended)
              : t('enrichment.importPanel.summaryClean', ended)}
          </p>
        )}
        {isExpanded && failed > 0 && (
          <div className="px-2 pt-1">
            <Button size="small" variant="link" onClick={() => setIsRetryOpen(true)}>
              {t('enrichment.importPanel.retryFailed')}
            </Button>
          </div>
        )}
        {isExpanded ? <ImportRows tracked={tracked} /> : <div className="h-3" />}
      </section>
      <EnrichmentFailuresModal
        open={isRetryOpen}
        onClose={() => setIsRetryOpen(false)}
        failures={failures}
        retry={retry}
      />
    </DockPortal>
  );
};

const ImportRows = ({ tracked }: Pick<EnrichmentWatch, 'tracked'>) => {
  const { t } = clientsTexts;
  const navigate = useLeavingNavigate();
  const toast = useToast();
  const canFixLogin = usePermissions().has(PERMISSIONS.CLIENTS_CREDENTIALS_VIEW);
  const [syncEnrichment] = useSyncClientEnrichmentMutation();
  const [limit, setLimit] = useState(IMPORT_ROWS_PAGE_SIZE);
  const [retryingIds, setRetryingIds] = useState<ReadonlySet<string>>(new Set());
  const onTheWire = useRef(new Set<string>());
  const { rows, hiddenCount } = buildImportRows(tracked, limit);

  const open = useCallback((id: string) => void navigate(`${NAV_PATHS.clients}${path`/${id}`}`), [navigate]);
  const fixLogin = useCallback(
    (id: string) => void navigate(`${NAV_PATHS.clients}${path`/${id}`}`, { state: { tab: 'credentials' } }),
    [navigate],
  );
  const retry = useCallback(
    async ({ id, name }: Pick<ImportRow, 'id' | 'name'>) => {
      if (onTheWire.current.has(id)) return;
      const show = () => setRetryingIds(new Set(onTheWire.current));
      onTheWire.current.add(id);
      show();
      const answer = await syncEnrichment(id);
      if (answer.error) toast.error(t('enrichment.importPanel.retryError', { name }));
      onTheWire.current.delete(id);
      show();
    },
    [syncEnrichment, t, toast],
  );
  return (
    <ul
      aria-label={t('enrichment.importPanel.list')}
      className="m-0 mt-1 max-h-[40vh] list-none overflow-y-auto border-t p-0"
    >
      {rows.map(row => (
        <ImportProgressRow
          key={row.id}
          {...row}
          isRetrying={retryingIds.has(row.id)}
          canFixLogin={canFixLogin}
          onOpen={open}
          onRetry={retry}
          onFixLogin={fixLogin}
        />
      ))}
      {hiddenCount > 0 && (
        <li className="p-2 text-center">
          <Button size="small" variant="link" onClick={() => setLimit(limit + IMPORT_ROWS_PAGE_SIZE)}>
            {t('enrichment.importPanel.showMore', { count: hiddenCount })}
          </Button>
        </li>
      )}
    </ul>
  );
};

const LOOKS: Record<ImportRowKind, { Icon: LucideIcon; className: string }> = {
  importing: { Icon: LoaderCircle, className: 'animate-spin text-primary-600 motion-reduce:animate-none' },
  waiting: { Icon: Clock, className: 'text-neutral-400' },
  failed: { Icon: CircleAlert, className: 'text-danger-500' },
  partial: { Icon: TriangleAlert, className: 'text-warning-600' },
  imported: { Icon: CircleCheck, className: 'text-success-600' },
  settled: { Icon: CircleCheck, className: 'text-success-600' },
};

type RowProps = ImportRow & {
  isRetrying: boolean;
  canFixLogin: boolean;
  onOpen: (id: string) => void;
  onRetry: (row: Pick<ImportRow, 'id' | 'name'>) => Promise<void>;
  onFixLogin: (id: string) => void;
};

/** Drawn anew only when its own client has changed. */
const ImportProgressRow = memo(({ id, name, kind, errorCode, errorText, canRetry, ...props }: RowProps) => {
  const { t } = clientsTexts;
  const { Icon, className } = LOOKS[kind];
  const reason = kind === 'failed' ? enrichmentReasonText(errorCode, errorText, false) : undefined;
  const detail =
    kind === 'partial'
      ? t('enrichment.importPanel.partialHint')
      : reason && `${reason.title}. ${reason.action}`;
  return (
    <li className="flex items-center gap-1 border-b px-2 py-1 last:border-b-0">
      <button
        type="button"
        aria-label={t('enrichment.importPanel.open', { name })}
        onClick={() => props.onOpen(id)}
        className="flex min-w-0 flex-1 cursor-pointer items-start gap-2.5 rounded px-2 py-1 text-left hover:bg-neutral-50 focus-visible:outline-2 focus-visible:outline-primary-600"
      >
        <Icon size={15} aria-hidden className={cn('mt-0.5 shrink-0', className)} />
        <span className="min-w-0 flex-1">
          <span className="flex items-baseline gap-2">
            <span className="min-w-0 flex-1 truncate text-[13px] font-medium text-neutral-900">{name}</span>
            <span className="shrink-0 text-xs text-neutral-500">
              {t(`enrichment.importPanel.status.${kind}`)}
            </span>
          </span>
          {detail && (
            <span title={detail} className="block truncate text-xs text-neutral-500">
              {detail}
            </span>
          )}
        </span>
      </button>
      {canRetry && (
        <Button
          size="small"
          variant="link"
          disabled={props.isRetrying}
          aria-label={t('enrichment.importPanel.retryAria', { name })}
          onClick={() => void props.onRetry({ id, name })}
        >
          {t('enrichment.importPanel.retry')}
        </Button>
      )}
      {props.needsCredentialFix && props.canFixLogin && (
        <Button
          size="small"
          variant="link"
          aria-label={t('enrichment.importPanel.fixLoginAria', { name })}
          onClick={() => props.onFixLogin(id)}
        >
          {t('enrichment.importPanel.fixLogin')}
        </Button>
      )}
    </li>
  );
});
