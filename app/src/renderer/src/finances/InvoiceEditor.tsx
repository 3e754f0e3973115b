import { type ComponentProps, useEffect } from 'react';
import { lateScreen } from '../loading/screen.tsx';
import { whenIdle } from '../loading/whenIdle.ts';

const CreateInvoiceModal = lateScreen(() =>
  import('./editor/CreateInvoiceModal.tsx').then(file => file.CreateInvoiceModal),
);

/** The dialog that writes and changes invoices. Its code comes once the screen around it stands. */
export const InvoiceEditor = (props: ComponentProps<typeof CreateInvoiceModal>) => {
  useEffect(() => whenIdle(() => void CreateInvoiceModal.preload()), []);
  return <CreateInvoiceModal {...props} />;
};
