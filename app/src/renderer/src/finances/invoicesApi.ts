import type { ApiEnvelope } from '@morvela/contract/envelope';
import type { Invoice, InvoiceListQuery } from '@morvela/contract/invoices';
import { baseApi, dataOf, path } from '../requests/baseApi.ts';
import { toPage, type Page } from '../requests/page.ts';

const invoicesApi = baseApi.injectEndpoints({
  endpoints: build => ({
    getInvoices: build.query<Page<Invoice>, InvoiceListQuery>({
      query: params => ({ url: '/invoices', params }),
      transformResponse: (answer: ApiEnvelope<Invoice[] | undefined>) => toPage(answer, invoice => invoice),
      providesTags: [{ type: 'Invoice', id: 'LIST' }],
    }),
    /** Makes a draft from the task's fee. Asked again, the backend answers with the same invoice. */
    createInvoiceFromTask: build.mutation<Invoice, string>({
      query: taskId => ({ url: path`/invoices/from-task/${taskId}`, method: 'POST' }),
      transformResponse: dataOf<Invoice>,
      invalidatesTags: [{ type: 'Invoice', id: 'LIST' }],
    }),
  }),
});

export const { useGetInvoicesQuery, useCreateInvoiceFromTaskMutation } = invoicesApi;
