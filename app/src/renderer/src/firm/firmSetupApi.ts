import type { FirmSetupBody } from '@morvela/contract/firm';
import { baseApi, dataOf } from '../requests/baseApi.ts';

const firmSetupApi = baseApi.injectEndpoints({
  endpoints: build => ({
    setupFirm: build.mutation<unknown, FirmSetupBody>({
      query: body => ({ url: '/firms/setup', method: 'PUT', body }),
      transformResponse: dataOf<unknown>,
      invalidatesTags: [{ type: 'Firm', id: 'CURRENT' }],
    }),
  }),
});

export const { useSetupFirmMutation } = firmSetupApi;
