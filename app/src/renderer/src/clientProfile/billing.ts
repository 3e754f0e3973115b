import type { Invoice } from '@morvela/contract/invoices';
import { formatDisplayDate } from '../formatters/dates.ts';
import { formatInvoiceAmount } from '../formatters/rupees.ts';
import { clientsTexts } from '../locales/enClients.ts';

/** Sums are made in paise: 0.1 + 0.2 is not 0.3 in binary fractions. */
const sumOf = (invoices: Invoice[]) =>
  invoices.reduce((paise, { totalAmount }) => paise + Math.round(totalAmount * 100), 0) / 100;

export const billingTotals = (invoices: Invoice[]) => {
  const totalBilled = sumOf(invoices);
  const amountReceived = sumOf(invoices.filter(({ status }) => status === 'PAID'));
  return {
    totalBilled,
    amountReceived,
    outstanding: Math.round((totalBilled - amountReceived) * 100) / 100,
    overdue: sumOf(invoices.filter(({ status }) => status === 'OVERDUE')),
  };
};

/** Like "Subtotal: ₹2,500.00 · GST (18%): ₹450.00 · Paid: 04 Jan 2027". */
export const breakdownOf = ({ subtotal, taxRate, taxAmount, status, paidAt }: Invoice) => {
  const { t } = clientsTexts;
  return [
    t('profile.billing.subtotal', { amount: formatInvoiceAmount(subtotal) }),
    taxAmount > 0 && t('profile.billing.gstLine', { rate: taxRate, amount: formatInvoiceAmount(taxAmount) }),
    status === 'PAID' && paidAt && t('profile.billing.paid', { date: formatDisplayDate(paidAt) }),
  ]
    .filter(Boolean)
    .join(' · ');
};
