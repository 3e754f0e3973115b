import type { FirmUser, UserListParams } from '@morvela/contract/users';
import { baseApi, dataOf } from '../requests/baseApi.ts';

export const usersApi = baseApi.injectEndpoints({
  endpoints: build => ({
    /** The whole firm at once, for pickers and names. */
    getUsers: build.query<FirmUser[], UserListParams | void>({
      query: params => ({ url: '/users', params: { limit: 100, ...params } }),
      transformResponse: dataOf<FirmUser[]>,
      // A member's open tasks and workload change with the tasks.
      providesTags: ['User', { type: 'Task', id: 'FIGURES' }],
    }),
  }),
});

export const { useGetUsersQuery } = usersApi;
