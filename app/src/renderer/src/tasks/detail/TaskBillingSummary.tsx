import { Alert, Button } from '@morvela/ui';
import { ChevronDown, ExternalLink } from 'lucide-react';
import { type ReactNode, useState } from 'react';
import { useNavigate } from 'react-router';
import { taskTriageTexts } from '../../locales/enTaskTriage.ts';
import { NAV_PATHS } from '../../navigation/navPaths.ts';
import { useGetFirmSettingsQuery } from '../../firm/firmSettingsApi.ts';
import { formatTaskCost } from '../taskMappers.ts';
import type { TaskBillingMeta } from '../taskRecords.ts';
import { computeGst } from './computeGst.ts';
import { LinkButton } from './LinkButton.tsx';

const DEFAULT_GST_RATE = 18;

/** The rate that the task was priced with, else the firm's; none while that is not known. */
const useGstRate = (ownRate: number | undefined) => {
  const { data: settings } = useGetFirmSettingsQuery(undefined, { skip: ownRate !== undefined });
  return ownRate ?? (settings && (settings.gstRate ?? DEFAULT_GST_RATE));
};

type Props = { meta: TaskBillingMeta; hasRateCard: boolean; onAttachRateCard?: () => void };

export const TaskBillingSummary = ({ meta, hasRateCard, onAttachRateCard }: Props) => {
  const { t } = taskTriageTexts;
  const navigate = useNavigate();
  const [isBreakdownOpen, setIsBreakdownOpen] = useState(false);
  const rate = useGstRate(meta.gstRate);
  const { amount: fee, source, cityClass } = meta;
  const gst = fee !== undefined && rate !== undefined ? computeGst(fee, rate) : undefined;

  const origin = [
    meta.section,
    source && t(`detail.billing.source.${source}`),
    source === 'GLOBAL' && cityClass && t('detail.billing.cityClass', { cls: cityClass }),
  ];

  return (
    <div className="mt-4">
      <h3 className="mb-2 text-[13px] font-semibold text-neutral-900">{t('detail.billingSummary')}</h3>
      {!hasRateCard && (
        <Alert
          type="warning"
          className="mb-2"
          message={
            <span className="flex flex-wrap items-center gap-x-3 gap-y-2">
              <span className="flex-1 basis-64">{t('detail.billing.noRateCardHint')}</span>
              {onAttachRateCard && (
                <Button size="small" onClick={onAttachRateCard}>
                  {t('detail.billing.attachRateCard')}
                </Button>
              )}
            </span>
          }
        />
      )}
      <div className="overflow-hidden rounded-lg border text-[13px]">
        <Row label={t('detail.billing.service')}>
          <span className="font-medium text-neutral-900">{meta.name || t('detail.billing.noService')}</span>
          <span className="text-xs text-neutral-500">{origin.filter(Boolean).join(' · ')}</span>
          <LinkButton onClick={() => void navigate(NAV_PATHS.settings, { state: { panel: 'rate-card' } })}>
            {t('detail.billing.openRateCard')} <ExternalLink size={12} aria-hidden className="inline" />
          </LinkButton>
        </Row>
        <Row label={t('detail.billing.feeExclGst')}>{formatTaskCost(fee)}</Row>
        {gst !== undefined && (
          <div className="border-b px-3 py-2">
            <LinkButton aria-expanded={isBreakdownOpen} onClick={() => setIsBreakdownOpen(!isBreakdownOpen)}>
              {isBreakdownOpen ? t('detail.billing.hideBreakdown') : t('detail.billing.viewBreakdown')}{' '}
              <ChevronDown
                size={12}
                aria-hidden
                className={`inline transition-transform ${isBreakdownOpen ? 'rotate-180' : ''}`}
              />
            </LinkButton>
          </div>
        )}
        {rate !== undefined && gst !== undefined && isBreakdownOpen && (
          <Row label={t('detail.billing.gst', { rate })}>{formatTaskCost(gst)}</Row>
        )}
        <div className="flex justify-between gap-3 bg-neutral-900 px-3 py-2.5 font-semibold text-white">
          <span>{gst === undefined ? t('detail.totalBillable') : t('detail.billing.totalInclGst')}</span>
          <span>{formatTaskCost(fee === undefined ? undefined : fee + (gst ?? 0))}</span>
        </div>
      </div>
      {fee !== undefined && gst === undefined && (
        <p className="mt-1 text-xs text-neutral-500">{t('detail.billing.exclGstNote')}</p>
      )}
    </div>
  );
};

const Row = ({ label, children }: { label: string; children: ReactNode }) => (
  <div className="flex justify-between gap-3 border-b px-3 py-2">
    <span className="shrink-0 text-neutral-500">{label}</span>
    <span className="flex min-w-0 flex-col items-end text-right wrap-anywhere text-neutral-900">
      {children}
    </span>
  </div>
);
