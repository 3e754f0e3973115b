import type { FirmUser, UserListParams } from '@morvela/contract/users';
import { baseApi, dataOf } from '../requests/baseApi.ts';

/** No list holds more. */
export const PEOPLE_AT_ONCE = 100;

export const usersApi = baseApi.injectEndpoints({
  endpoints: build => ({
    /** For pickers and names. A firm of more people than fit asks with a search. */
    getUsers: build.query<FirmUser[], UserListParams | void>({
      query: params => ({ url: '/users', params: { limit: PEOPLE_AT_ONCE, ...params } }),
      transformResponse: dataOf<FirmUser[]>,
      // A member's open tasks and workload change with the tasks.
      providesTags: ['User', { type: 'Task', id: 'FIGURES' }],
    }),
  }),
});

export const { useGetUsersQuery } = usersApi;
