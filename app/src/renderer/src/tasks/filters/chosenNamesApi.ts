import { clientsApi } from '../../clients/clientsApi.ts';
import { baseApi } from '../../requests/baseApi.ts';
import { usersApi } from '../../users/usersApi.ts';

export const { useGetChosenNamesQuery } = baseApi.injectEndpoints({
  endpoints: build => ({
    /** The names of clients and people that a filter holds, by id: they may stand anywhere in the firm's lists. */
    getChosenNames: build.query<Record<string, string>, { clients: string[]; people: string[] }>({
      queryFn: async ({ clients, people }, { dispatch }) => {
        const { getClient } = clientsApi.endpoints;
        const { getUsers } = usersApi.endpoints;
        const once = { subscribe: false };
        const named = await Promise.all([
          ...clients.map(async id => [id, (await dispatch(getClient.initiate(id, once))).data?.name]),
          ...people.map(async userId => {
            const asked = { userId, includePartners: true, includeInactive: true };
            return [userId, (await dispatch(getUsers.initiate(asked, once))).data?.[0]?.name];
          }),
        ]);
        return { data: Object.fromEntries(named.filter(([, name]) => name)) as Record<string, string> };
      },
      providesTags: ['Client'],
    }),
  }),
});
