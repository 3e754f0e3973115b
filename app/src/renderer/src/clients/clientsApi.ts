import type { Client, ClientListQuery } from '@morvela/contract/clients';
import type { ApiEnvelope } from '@morvela/contract/envelope';
import { baseApi, path } from '../app/baseApi.ts';
import { type Page, toPage } from '../app/page.ts';
import { DEFAULT_PAGE_SIZE } from '../formatters/pageSizes.ts';

export const CLIENTS_PAGE_LIMIT = DEFAULT_PAGE_SIZE;

const CLIENT_LIST_TAGS = ['Client', { type: 'Client', id: 'LIST' }] as const;

const clientsApi = baseApi.injectEndpoints({
  endpoints: build => ({
    getClients: build.query<Page<Client>, ClientListQuery | void>({
      query: asked => ({ url: '/clients', params: { limit: CLIENTS_PAGE_LIMIT, page: 1, ...asked } }),
      transformResponse: (answer: ApiEnvelope<Client[] | undefined>) => toPage(answer, client => client),
      providesTags: page => [
        ...(page?.data.map(({ id }) => ({ type: 'Client' as const, id })) ?? []),
        ...CLIENT_LIST_TAGS,
      ],
    }),
    getClient: build.query<Client, string>({
      query: id => path`/clients/${id}`,
      transformResponse: ({ data }: ApiEnvelope<Client | { client: Client }>) =>
        'client' in data ? data.client : data,
      providesTags: (_client, _error, id) => [{ type: 'Client', id }],
    }),
  }),
});

export const { useGetClientsQuery, useLazyGetClientsQuery, useGetClientQuery } = clientsApi;
