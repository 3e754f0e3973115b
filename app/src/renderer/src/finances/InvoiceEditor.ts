import { lateDialog } from '../loading/lateDialog.tsx';

/** The dialog that writes and changes invoices. */
export const InvoiceEditor = lateDialog(() =>
  import('./editor/CreateInvoiceModal.tsx').then(file => file.CreateInvoiceModal),
);
