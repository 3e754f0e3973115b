import { invoiceListQuery } from '@morvela/contract/invoices';
import { byId } from '@morvela/contract/query';
import type { App } from '../http/app.ts';
import { createInvoiceFromTask } from './createInvoiceFromTask.ts';
import { listInvoices } from './invoiceList.ts';
import { getInvoice } from './invoiceRecords.ts';

export const invoiceRoutes = (app: App) => {
  app.post(
    '/invoices/from-task/:id',
    // Whoever may complete a task may also bill it: that depends on the task.
    { config: { right: ['invoices:create', 'tasks:update'] }, schema: { params: byId } },
    async ({ member, params }) => ({ data: await createInvoiceFromTask(member, params.id) }),
  );
  app.get(
    '/invoices',
    { config: { right: 'finances:view' }, schema: { querystring: invoiceListQuery } },
    ({ member, query }) => listInvoices(member, query),
  );
  app.get(
    '/invoices/:id',
    { config: { right: 'finances:view' }, schema: { params: byId } },
    async ({ member, params }) => ({ data: await getInvoice(member, params.id) }),
  );
};
