import type { Client } from '@morvela/contract/clients';
import { Alert, Button, Empty, ErrorState, StatusPill } from '@morvela/ui';
import { Download } from 'lucide-react';
import { useNavigate } from 'react-router';
import type { FinanceInvoice } from '../finances/financeInvoice.ts';
import { useGetInvoicesQuery } from '../finances/invoicesApi.ts';
import type { useInvoicePdf } from '../finances/useInvoicePdf.ts';
import { formatInvoiceAmount } from '../formatters/rupees.ts';
import { clientsTexts } from '../locales/enClients.ts';
import { NAV_PATHS } from '../navigation/navPaths.ts';
import { billingTotals, breakdownOf } from './billing.ts';
import { PaymentAccount } from './PaymentAccount.tsx';
import { LoadingLine } from '../widgets/LoadingLine.tsx';
import { StatTile } from '../widgets/StatTile.tsx';

const MOST_INVOICES = 100;

const TILES = [
  { key: 'totalBilled', tone: 'text-success-600' },
  { key: 'amountReceived', tone: 'text-success-600' },
  { key: 'outstanding', tone: 'text-attention-500' },
  { key: 'overdue', tone: 'text-danger-600' },
] as const;

type Props = { client: Client; pdf: ReturnType<typeof useInvoicePdf> };

/** What a client was billed, and what is still open. */
export const ClientBilling = ({ client, pdf }: Props) => {
  const { t } = clientsTexts;
  const { data, isFetching, refetch } = useGetInvoicesQuery({ clientId: client.id, limit: MOST_INVOICES });
  if (!data) {
    return isFetching ? (
      <LoadingLine>{t('profile.billing.loading')}</LoadingLine>
    ) : (
      <ErrorState
        title={t('profile.billing.failed')}
        retryLabel={t('profile.tryAgain')}
        onRetry={() => void refetch()}
      />
    );
  }
  const totals = billingTotals(data.data);
  return (
    <div className="grid shrink-0 gap-3">
      {pdf.downloadError && (
        <Alert type="error" message={pdf.downloadError} closable onClose={pdf.clearError} />
      )}
      <PaymentAccount client={client} />
      <dl className="m-0 grid grid-cols-2 gap-3 lg:grid-cols-4">
        {TILES.map(({ key, tone }) => (
          <StatTile key={key} label={t(`profile.billing.${key}`)} tone={tone}>
            {formatInvoiceAmount(totals[key])}
          </StatTile>
        ))}
      </dl>
      <h2 className="m-0 text-[15px] font-semibold text-neutral-900">{t('profile.billing.invoices')}</h2>
      {data.data.length === 0 && <Empty description={t('profile.billing.empty')} />}
      {data.meta.total > data.data.length && (
        <p className="m-0 text-[13px] text-neutral-600">
          {t('profile.billing.cut', { shown: data.data.length, total: data.meta.total })}
        </p>
      )}
      {data.data.map(invoice => (
        <InvoiceCard key={invoice.id} invoice={invoice} pdf={pdf} />
      ))}
    </div>
  );
};

const InvoiceCard = ({ invoice, pdf }: Pick<Props, 'pdf'> & { invoice: FinanceInvoice }) => {
  const { t } = clientsTexts;
  const navigate = useNavigate();
  const { id } = invoice;
  const number = invoice.number || id;
  const isPaid = invoice.status === 'paid';
  return (
    <article className="rounded-lg border bg-surface-card px-4 py-3 text-[13px]">
      <div className="flex items-start gap-3">
        <div className="min-w-0 flex-1">
          <h3 className="m-0 font-mono text-[13px] font-semibold text-neutral-900">{number}</h3>
          <p className="m-0 text-xs text-neutral-500">
            {t('profile.billing.issuedDue', { issued: invoice.date, due: invoice.due })}
          </p>
        </div>
        <div className="text-right">
          <div className="font-semibold text-neutral-900">{formatInvoiceAmount(invoice.totalAmount)}</div>
          {invoice.taxAmount > 0 && (
            <div className="text-xs text-neutral-500">{t('profile.billing.inclGst')}</div>
          )}
        </div>
        <StatusPill size="sm" status={isPaid ? 'success' : 'attention'}>
          {isPaid ? 'Paid' : 'Pending'}
        </StatusPill>
      </div>
      <div className="mt-2 flex flex-wrap items-center gap-2 border-t pt-2">
        <p className="m-0 min-w-0 flex-1 text-xs text-neutral-600">{breakdownOf(invoice)}</p>
        <Button
          size="small"
          icon={<Download size={14} />}
          disabled={pdf.isDownloading}
          onClick={() => void pdf.openInvoicePdf(id, number)}
        >
          {t('profile.billing.pdf')}
        </Button>
        <Button size="small" onClick={() => void navigate(`${NAV_PATHS.finances}/${id}`)}>
          {t('profile.billing.invoiceDetails')}
        </Button>
      </div>
    </article>
  );
};
