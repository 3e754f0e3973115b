import type { FirmSettings, UpdateFirmSettingsBody } from '@morvela/contract/firmSettings';
import { baseApi, dataOf } from '../requests/baseApi.ts';

const firmSettingsApi = baseApi.injectEndpoints({
  endpoints: build => ({
    getFirmSettings: build.query<FirmSettings, void>({
      query: () => '/settings',
      transformResponse: dataOf<FirmSettings>,
      providesTags: [{ type: 'FirmSettings', id: 'CURRENT' }],
    }),
    updateFirmSettings: build.mutation<FirmSettings, UpdateFirmSettingsBody>({
      query: body => ({ url: '/settings', method: 'PUT', body }),
      transformResponse: dataOf<FirmSettings>,
      invalidatesTags: [{ type: 'FirmSettings', id: 'CURRENT' }, 'FirmProfileCompletion'],
    }),
  }),
});

export const { useGetFirmSettingsQuery, useUpdateFirmSettingsMutation } = firmSettingsApi;
