import type { BankAccount } from '@morvela/contract/bankAccounts';
import type { ApiEnvelope } from '@morvela/contract/envelope';
import { baseApi, path } from '../requests/baseApi.ts';

const bankAccountsApi = baseApi.injectEndpoints({
  endpoints: build => ({
    getBankAccounts: build.query<BankAccount[], void>({
      query: () => '/settings/bank-accounts',
      transformResponse: ({ data }: ApiEnvelope<BankAccount[] | undefined>) => data ?? [],
      providesTags: ['BankAccount'],
    }),
    /** Null for the firm's default account. */
    setClientBankAccount: build.mutation<unknown, { clientId: string; bankAccountId: string | null }>({
      query: ({ clientId, ...body }) => ({
        url: path`/clients/${clientId}/bank-account`,
        method: 'PUT',
        body,
      }),
      invalidatesTags: (_answer, _error, { clientId }) => [{ type: 'Client', id: clientId }, 'Client'],
    }),
  }),
});

export const { useGetBankAccountsQuery, useSetClientBankAccountMutation } = bankAccountsApi;
