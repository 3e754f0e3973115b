import type { ApiEnvelope } from '@morvela/contract/envelope';
import type { EffectiveRate } from '@morvela/contract/rates';
import { baseApi } from '../requests/baseApi.ts';

const ratesApi = baseApi.injectEndpoints({
  endpoints: build => ({
    /** What each service costs a client, or the firm's clients in general. */
    getEffectiveRates: build.query<EffectiveRate[], { clientId?: string } | void>({
      query: asked => ({ url: '/rate-cards/effective', params: { ...asked } }),
      transformResponse: ({ data }: ApiEnvelope<EffectiveRate[] | undefined>) => data ?? [],
      providesTags: (_rates, _error, asked) => [
        { type: 'EffectiveRate', id: asked?.clientId ?? 'FIRM' },
        { type: 'EffectiveRate', id: 'LIST' },
      ],
    }),
  }),
});

export const { useGetEffectiveRatesQuery } = ratesApi;
