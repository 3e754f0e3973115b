import { StatusPill } from '@morvela/ui';
import { CircleCheck } from 'lucide-react';
import { formatInvoiceAmount } from '../../formatters/rupees.ts';
import { componentsTexts } from '../../locales/enComponents.ts';
import {
  type FinanceInvoice,
  INVOICE_STATUS_INTENT,
  invoiceGst,
  invoiceStatusLabel,
  invoiceTotal,
} from '../financeInvoice.ts';

/** What is still to be paid. A payment is always the whole amount. */
export const InvoiceBalance = ({ invoice }: { invoice: FinanceInvoice }) => {
  const { t } = componentsTexts;
  const { status, paidAt } = invoice;
  const isSettled = status === 'paid';
  const total = invoiceTotal(invoice);
  const paid = isSettled ? total : 0;
  const amounts = [
    { label: t('invoiceDetail.subtotal'), amount: invoice.subtotal },
    { label: t('invoiceDetail.gst'), amount: invoiceGst(invoice) },
    { label: t('invoiceDetail.totalAmount'), amount: total, look: 'font-semibold text-neutral-900' },
    { label: t('invoiceDetail.paid'), amount: paid },
  ];
  const dayLine = () => {
    if (!isSettled) return `${t('invoiceDetail.dueOn')} ${invoice.due}`;
    return paidAt ? `${t('invoiceDetail.paidOn')} ${paidAt}` : t('invoiceDetail.paid');
  };
  return (
    <section
      className={`rounded-lg border p-4 ${isSettled ? 'border-success-400/40 bg-success-400/10' : 'bg-surface-card'}`}
    >
      <div className="flex items-center justify-between gap-2 text-[13px] text-neutral-600">
        {t('invoiceDetail.balanceDue')}
        <StatusPill size="sm" status={INVOICE_STATUS_INTENT[status]}>
          {invoiceStatusLabel(status)}
        </StatusPill>
      </div>
      <div
        className={`mt-1 flex items-center gap-2 text-2xl font-bold wrap-anywhere ${isSettled ? 'text-success-600' : 'text-neutral-900'}`}
      >
        {isSettled && <CircleCheck size={22} aria-hidden />}
        {isSettled ? t('invoiceDetail.settled') : formatInvoiceAmount(total)}
      </div>
      <div className="text-xs text-neutral-500">{dayLine()}</div>
      {total > 0 && (
        <progress
          aria-label={t('invoiceDetail.paid')}
          max={100}
          value={isSettled ? 100 : 0}
          className="mt-3 block h-1.5 w-full appearance-none overflow-hidden rounded-full [&::-webkit-progress-bar]:bg-neutral-100 [&::-webkit-progress-value]:bg-success-600"
        />
      )}
      <dl className="m-0 mt-3 grid grid-cols-[1fr_auto] gap-x-3 gap-y-1.5 text-[13px] text-neutral-600">
        {amounts.map(({ label, amount, look = '' }) => (
          <div key={label} className={`col-span-2 grid grid-cols-subgrid ${look}`}>
            <dt>{label}</dt>
            <dd className="m-0 text-right tabular-nums">{formatInvoiceAmount(amount)}</dd>
          </div>
        ))}
      </dl>
    </section>
  );
};
