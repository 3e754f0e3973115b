import type {
  Client,
  ClientCredential,
  ClientListQuery,
  ClientNoticeItem,
  ClientNoticeMeta,
  ClientNoticesQuery,
  CreateClientBody,
  CreatedClient,
} from '@morvela/contract/clients';
import type { ApiEnvelope } from '@morvela/contract/envelope';
import { baseApi, dataOf, path } from '../requests/baseApi.ts';
import { type Page, toPage } from '../requests/page.ts';
import { DEFAULT_PAGE_SIZE } from '../formatters/pageSizes.ts';

export const CLIENTS_PAGE_LIMIT = DEFAULT_PAGE_SIZE;

const CHOICES_PER_PAGE = 10;

export type ClientNotices = { data: ClientNoticeItem[]; meta?: ClientNoticeMeta };

const CLIENT_LIST_TAGS = ['Client', { type: 'Client', id: 'LIST' }] as const;

export const clientsApi = baseApi.injectEndpoints({
  endpoints: build => ({
    getClients: build.query<Page<Client>, ClientListQuery | void>({
      query: asked => ({ url: '/clients', params: { limit: CLIENTS_PAGE_LIMIT, page: 1, ...asked } }),
      transformResponse: (answer: ApiEnvelope<Client[] | undefined>) => toPage(answer, client => client),
      providesTags: page => [
        ...(page?.data.map(({ id }) => ({ type: 'Client' as const, id })) ?? []),
        ...CLIENT_LIST_TAGS,
      ],
    }),
    /** The clients that work can be given for, page by page as somebody scrolls. */
    getClientChoices: build.infiniteQuery<Page<Client>, Pick<ClientListQuery, 'search'>, number>({
      infiniteQueryOptions: {
        initialPageParam: 1,
        getNextPageParam: ({ meta }) => (meta.page < meta.lastPage ? meta.page + 1 : undefined),
        refetchCachedPages: false,
      },
      query: ({ queryArg, pageParam }) => ({
        url: '/clients',
        params: { ...queryArg, isActive: true, page: pageParam, limit: CHOICES_PER_PAGE },
      }),
      transformResponse: (answer: ApiEnvelope<Client[] | undefined>) => toPage(answer, client => client),
      providesTags: [...CLIENT_LIST_TAGS],
    }),
    getClient: build.query<Client, string>({
      query: id => path`/clients/${id}`,
      transformResponse: ({ data }: ApiEnvelope<Client | { client: Client }>) =>
        'client' in data ? data.client : data,
      providesTags: (_client, _error, id) => [{ type: 'Client', id }],
    }),
    createClient: build.mutation<CreatedClient, CreateClientBody>({
      query: body => ({ url: '/clients', method: 'POST', body }),
      transformResponse: dataOf<CreatedClient>,
      invalidatesTags: ['Client', 'EnrichmentInFlight'],
    }),
    getClientCredentials: build.query<ClientCredential[], string>({
      query: clientId => path`/clients/${clientId}/credentials`,
      transformResponse: ({ data }: ApiEnvelope<ClientCredential[] | undefined>) => data ?? [],
      providesTags: (_logins, _error, clientId) => [{ type: 'ClientCredential', id: clientId }],
    }),
    getClientNotices: build.query<ClientNotices, ClientNoticesQuery & { clientId: string }>({
      query: ({ clientId, ...params }) => ({ url: path`/clients/${clientId}/notices`, params }),
      transformResponse: ({ data, meta }: ApiEnvelope<ClientNoticeItem[] | undefined, ClientNoticeMeta>) => ({
        data: data ?? [],
        meta,
      }),
      providesTags: (_notices, _error, { clientId }) => [{ type: 'ClientNotice', id: clientId }],
    }),
  }),
});

export const {
  useGetClientsQuery,
  useLazyGetClientsQuery,
  useGetClientChoicesInfiniteQuery,
  useGetClientQuery,
  useCreateClientMutation,
} = clientsApi;
