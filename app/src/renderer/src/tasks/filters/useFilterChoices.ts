import { PERMISSIONS } from '@morvela/contract/permissions';
import { skipToken } from '@reduxjs/toolkit/query';
import { useMemo } from 'react';
import { useGetClientQuery, useGetClientsQuery } from '../../clients/clientsApi.ts';
import { usePermissions } from '../../permissions/usePermissions.ts';
import { useGetUsersQuery } from '../../users/usersApi.ts';

const CLIENT_CHOICES = 50;
const MAY_SEE_PEOPLE = [PERMISSIONS.USERS_VIEW, PERMISSIONS.TASKS_UPDATE, PERMISSIONS.TASKS_VIEW_ASSIGNED];

/** The clients and people to filter by, each by name and id. */
export const useFilterChoices = (clientId?: string) => {
  const { has, hasAny } = usePermissions();
  const mayViewClients = has(PERMISSIONS.CLIENTS_VIEW);
  const { data: clients } = useGetClientsQuery({ limit: CLIENT_CHOICES }, { skip: !mayViewClients });
  const { currentData: chosen } = useGetClientQuery(mayViewClients && clientId ? clientId : skipToken);
  const { data: users } = useGetUsersQuery({ includePartners: true }, { skip: !hasAny(MAY_SEE_PEOPLE) });

  return useMemo(() => {
    const names = new Map<string, string>();
    // A link may name a client that is not among the first ones.
    for (const { id, name } of [chosen, ...(clients?.data ?? [])].filter(client => client !== undefined)) {
      names.set(id, name || id);
    }
    return {
      clients: [...names].map(([value, text]) => ({ text, value })),
      assignees: (users ?? []).map(({ userId, name }) => ({ text: name, value: userId })),
    };
  }, [chosen, clients, users]);
};

export type FilterChoices = ReturnType<typeof useFilterChoices>;
