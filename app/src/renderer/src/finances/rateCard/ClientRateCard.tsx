import { Alert, Button, DataTable, type DataTableProps, Empty, ErrorState, StatusPill } from '@morvela/ui';
import { useId } from 'react';
import { formatCurrency } from '../../formatters/rupees.ts';
import { clientsTexts } from '../../locales/enClients.ts';
import { confirmDialog } from '../../notices/confirmDialog.ts';
import { LoadingLine } from '../../widgets/LoadingLine.tsx';
import { StatTile } from '../../widgets/StatTile.tsx';
import { TableHeaderLabel } from '../../widgets/TableHeaderLabel.tsx';
import { RateAmountInput } from '../RateAmountInput.tsx';
import { RateFilterFields, ScaleFeeCell, ServiceCell, useRateFilters } from '../rateTable.tsx';
import { averageDifference, type ClientRateRow } from './rateCardRows.ts';
import { useClientRateCard } from './useClientRateCard.ts';

type Props = { clientId: string; clientName: string };

const NO_ROWS: ClientRateRow[] = [];

/** What one client is charged for each service, against the firm's price and the recommended scale. */
export const ClientRateCard = ({ clientId, clientName }: Props) => {
  const { t } = clientsTexts;
  const formId = useId();
  const card = useClientRateCard(clientId);
  const { rows, isSaving } = card;
  const filters = useRateFilters(rows ?? NO_ROWS);
  const { visible, pagination } = filters;

  if (!rows) {
    return card.hasFailed ? (
      <ErrorState
        title={t('profile.rateCard.loadFailed')}
        retryLabel={t('profile.tryAgain')}
        onRetry={card.reload}
      />
    ) : (
      <LoadingLine>{t('profile.rateCard.loading')}</LoadingLine>
    );
  }
  const reset = async () => {
    if (await confirmDialog(t('profile.rateCard.resetConfirm'))) card.resetToBaseline();
  };
  return (
    <div className="grid shrink-0 gap-3">
      <Alert
        message={t('profile.rateCard.bannerTitle')}
        description={t('profile.rateCard.bannerBody', { name: clientName })}
      />
      <Stats rows={rows} hasSaved={card.hasSaved} />
      <section className="min-w-0 rounded-lg border bg-surface-card">
        <header className="flex flex-wrap items-center gap-2 border-b p-4">
          <div className="w-full">
            <h2 className="m-0 text-[15px] font-semibold text-neutral-900">
              {t('profile.rateCard.customTitle', { name: clientName })}
            </h2>
            <p className="m-0 text-xs text-neutral-500">{t('profile.rateCard.customSubtitle')}</p>
          </div>
          <RateFilterFields
            filters={filters}
            searchPlaceholder={t('profile.rateCard.searchPlaceholder')}
            allSections={t('profile.rateCard.allSections')}
          />
          <Button
            className="ml-auto"
            disabled={isSaving || !rows.some(row => row.isCustomised)}
            onClick={() => void reset()}
          >
            {t('profile.rateCard.resetToGlobal')}
          </Button>
          <Button
            variant="primary"
            htmlType="submit"
            form={formId}
            loading={isSaving}
            disabled={!card.canSave}
          >
            {t('profile.rateCard.save')}
          </Button>
        </header>
        <form
          id={formId}
          onSubmit={event => {
            event.preventDefault();
            if (card.canSave && !isSaving) card.save();
          }}
        >
          {visible.length === 0 ? (
            <Empty description={t(`profile.rateCard.${rows.length === 0 ? 'empty' : 'noMatches'}`)} />
          ) : (
            <RateTable rows={visible} pagination={pagination} onChange={card.setClientRate} />
          )}
        </form>
      </section>
    </div>
  );
};

const Stats = ({ rows, hasSaved }: { rows: ClientRateRow[]; hasSaved: boolean }) => {
  const { t } = clientsTexts;
  const difference = averageDifference(rows);
  const isStored = rows.some(row => row.hasOverride);
  const tiles = [
    {
      value: rows.filter(row => row.isCustomised).length,
      label: t('profile.rateCard.customisedRates'),
      tone: 'text-neutral-900',
    },
    {
      value: `${difference < 0 ? '-' : '+'}${formatCurrency(Math.abs(difference))}`,
      label: t('profile.rateCard.avgDiff'),
      tone: difference < 0 ? 'text-danger-600' : 'text-primary-600',
    },
    {
      value: hasSaved ? 'Just now' : isStored ? 'Saved' : 'Not saved',
      label: t('profile.rateCard.lastSaved'),
      tone: 'text-neutral-500',
    },
  ];
  return (
    <dl className="m-0 grid grid-cols-3 gap-3">
      {tiles.map(({ value, label, tone }) => (
        <StatTile key={label} label={label} tone={tone}>
          {value}
        </StatTile>
      ))}
    </dl>
  );
};

const SOURCE_STYLES = {
  CLIENT: { key: 'profile.rateCard.source.client', tone: 'primary' },
  FIRM: { key: 'profile.rateCard.source.firm', tone: 'neutral' },
  GLOBAL: { key: 'profile.rateCard.source.global', tone: 'neutral' },
  UNSET: { key: 'profile.rateCard.source.unset', tone: 'warning' },
} as const;

type TableProps = {
  rows: ClientRateRow[];
  pagination: DataTableProps<ClientRateRow>['pagination'];
  onChange: (globalId: string, amount: number | null) => void;
};

const RateTable = ({ rows, pagination, onChange }: TableProps) => {
  const { t } = clientsTexts;
  const head = (key: 'taskType' | 'category' | 'source' | 'globalRate' | 'firmRate' | 'clientRate') => ({
    key,
    title: <TableHeaderLabel>{t(`profile.rateCard.columns.${key}`)}</TableHeaderLabel>,
  });
  return (
    <DataTable<ClientRateRow>
      rowKey="globalId"
      size="small"
      scroll={{ x: 'max-content' }}
      dataSource={rows}
      pagination={pagination}
      columns={[
        {
          ...head('taskType'),
          render: (_, { name, section }) => <ServiceCell name={name} section={section} />,
        },
        { ...head('category'), render: (_, row) => <StatusPill size="sm">{row.categoryLabel}</StatusPill> },
        {
          ...head('source'),
          render: (_, { source }) => (
            <StatusPill size="sm" status={SOURCE_STYLES[source].tone} className="uppercase">
              {t(SOURCE_STYLES[source].key)}
            </StatusPill>
          ),
        },
        {
          ...head('globalRate'),
          render: (_, { globalAmount, globalRateText }) => (
            <ScaleFeeCell
              globalAmount={globalAmount}
              globalRateText={globalRateText}
              timeBased={t('profile.rateCard.timeBased')}
            />
          ),
        },
        {
          ...head('firmRate'),
          render: (_, { firmAmount }) => (firmAmount === null ? '—' : formatCurrency(firmAmount)),
        },
        {
          ...head('clientRate'),
          render: (_, { globalId, name, clientRate }) => (
            <RateAmountInput
              label={`${t('profile.rateCard.columns.clientRate')}: ${name}`}
              placeholder={t('profile.rateCard.setPrice')}
              value={clientRate}
              onChange={amount => onChange(globalId, amount)}
            />
          ),
        },
      ]}
    />
  );
};
