import type { FinanceInvoice } from '../finances/financeInvoice.ts';
import { formatInvoiceAmount } from '../formatters/rupees.ts';
import { clientsTexts } from '../locales/enClients.ts';

/** Sums are made in paise: 0.1 + 0.2 is not 0.3 in binary fractions. */
const sumOf = (invoices: FinanceInvoice[]) =>
  invoices.reduce((paise, { totalAmount }) => paise + Math.round(totalAmount * 100), 0) / 100;

export const billingTotals = (invoices: FinanceInvoice[]) => {
  const totalBilled = sumOf(invoices);
  const amountReceived = sumOf(invoices.filter(({ status }) => status === 'paid'));
  return {
    totalBilled,
    amountReceived,
    outstanding: Math.round((totalBilled - amountReceived) * 100) / 100,
    overdue: sumOf(invoices.filter(({ status }) => status === 'overdue')),
  };
};

/** Like "Subtotal: ₹2,500.00 · GST (18%): ₹450.00 · Paid: 4 Jan 2027". */
export const breakdownOf = ({ subtotal, taxRate, taxAmount, status, paidAt }: FinanceInvoice) => {
  const { t } = clientsTexts;
  return [
    t('profile.billing.subtotal', { amount: formatInvoiceAmount(subtotal) }),
    taxAmount > 0 && t('profile.billing.gstLine', { rate: taxRate, amount: formatInvoiceAmount(taxAmount) }),
    status === 'paid' && paidAt && t('profile.billing.paid', { date: paidAt }),
  ]
    .filter(Boolean)
    .join(' · ');
};
