import { type EnrichmentStatus, isEnrichmentInFlight } from '@morvela/contract/clients';
import { StatusPill } from '@morvela/ui';
import { clientsTexts } from '../../locales/enClients.ts';
import { enrichmentReasonText } from './enrichmentReasons.ts';

type Props = { status: EnrichmentStatus; errorCode?: string; errorText?: string };

const lookOf = (status: EnrichmentStatus) => {
  if (status === 'FAILED') return { tone: 'danger', label: 'enrichment.badge.failed' } as const;
  if (status === 'PARTIAL') return { tone: 'warning', label: 'enrichment.badge.partial' } as const;
  return { tone: 'neutral', label: 'enrichment.badge.pending' } as const;
};

/** How far the portals have got with a client. Pointed at, it says what went wrong. */
export const EnrichmentBadge = ({ status, errorCode, errorText }: Props) => {
  const { t } = clientsTexts;
  const { tone, label } = lookOf(status);
  const mayExplain = status === 'FAILED' || status === 'PARTIAL' || errorCode;
  const reason = mayExplain
    ? enrichmentReasonText(errorCode, errorText, isEnrichmentInFlight(status))
    : undefined;
  const pill = (
    <StatusPill status={tone} size="sm">
      {t(label)}
    </StatusPill>
  );
  if (!reason) return pill;
  const summary = [reason.title, reason.detail, reason.retryNote, reason.action].filter(Boolean).join(' ');
  return (
    <button
      type="button"
      data-tip={summary}
      aria-label={`${t(label)}. ${summary}`}
      className="cursor-help rounded-full focus-visible:outline-2 focus-visible:outline-primary-600"
      onClick={event => event.stopPropagation()}
    >
      {pill}
    </button>
  );
};
