import { once } from './once.ts';

// An amount that rounds to nothing carries no minus.
const indianNumber = (decimals: Intl.NumberFormatOptions) =>
  once(() => new Intl.NumberFormat('en-IN', { ...decimals, signDisplay: 'negative' }));

const upToThreeDecimals = indianNumber({ maximumFractionDigits: 3 });
const twoDecimals = indianNumber({ minimumFractionDigits: 2, maximumFractionDigits: 2 });

/** Between lakhs, crores and so on stand two digits, before the last comma three. */
// oxlint-disable-next-line morvela/no-backtracking -- an amount has some twenty digits at most
const LEADING_GROUPS = /\B(?=(?:\d\d)*\d{3}(?:\.\d\d)?$)/g;
const group = (digits: string) => digits.replace(LEADING_GROUPS, ',');

// The browser's first formatter takes as long as several rows of a list, and few amounts have to be rounded.
const withoutPaise = (rupees: number) =>
  Number.isSafeInteger(rupees) ? group(String(rupees)) : upToThreeDecimals().format(rupees);
const withPaise = (rupees: number) => {
  const digits = rupees.toFixed(2);
  return Number(digits) === rupees ? group(digits) : twoDecimals().format(rupees);
};

/** Fees, penalties and billing figures: ₹12,34,567 or ₹2.5. */
export const formatCurrency = (rupees: number) => `₹${withoutPaise(rupees)}`;

/** Invoices and bills: ₹1,234.50. */
export const formatInvoiceAmount = (rupees: number) => `₹${withPaise(rupees)}`;
