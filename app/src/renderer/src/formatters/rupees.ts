// An amount that rounds to nothing carries no minus.
const indianNumber = (decimals: Intl.NumberFormatOptions) =>
  new Intl.NumberFormat('en-IN', { ...decimals, signDisplay: 'negative' });

const upToThreeDecimals = indianNumber({ maximumFractionDigits: 3 });
const twoDecimals = indianNumber({ minimumFractionDigits: 2, maximumFractionDigits: 2 });

/** Fees, penalties and billing figures: ₹12,34,567 or ₹2.5. */
export const formatCurrency = (rupees: number) => `₹${upToThreeDecimals.format(rupees)}`;

/** Invoices and bills: ₹1,234.50. */
export const formatInvoiceAmount = (rupees: number) => `₹${twoDecimals.format(rupees)}`;
