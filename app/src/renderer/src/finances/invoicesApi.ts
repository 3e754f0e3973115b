import type { Invoice } from '@morvela/contract/invoices';
import { baseApi, dataOf, path } from '../requests/baseApi.ts';

const invoicesApi = baseApi.injectEndpoints({
  endpoints: build => ({
    /** Makes a draft from the task's fee. Asked again, the backend answers with the same invoice. */
    createInvoiceFromTask: build.mutation<Invoice, string>({
      query: taskId => ({ url: path`/invoices/from-task/${taskId}`, method: 'POST' }),
      transformResponse: dataOf<Invoice>,
      invalidatesTags: [{ type: 'Invoice', id: 'LIST' }],
    }),
  }),
});

export const { useCreateInvoiceFromTaskMutation } = invoicesApi;
