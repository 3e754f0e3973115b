import type { HrmsSettings } from '@morvela/contract/hrms';
import { baseApi, dataOf } from '../requests/baseApi.ts';

export const hrmsSettingsApi = baseApi.injectEndpoints({
  endpoints: build => ({
    getHrmsSettings: build.query<HrmsSettings, void>({
      query: () => '/hrms/config/settings',
      transformResponse: dataOf<HrmsSettings>,
      providesTags: ['HrmsSettings'],
    }),
  }),
});

export const { useGetHrmsSettingsQuery } = hrmsSettingsApi;
