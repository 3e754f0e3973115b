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
  const { currentData, isFetching } = useGetClientQuery(mayViewClients && clientId ? clientId : skipToken);
  const { data: users } = useGetUsersQuery({ includePartners: true }, { skip: !hasAny(MAY_SEE_PEOPLE) });

  return useMemo(() => {
    const listed = clients?.data ?? [];
    // A link may name a client that is not among the first ones.
    const isListed = !clientId || listed.some(({ id }) => id === clientId);
    const chosen = currentData ?? (isFetching ? { name: '…' } : undefined);
    const shown = isListed || !chosen ? listed : [{ ...chosen, id: clientId }, ...listed];
    return {
      clients: shown.map(({ id, name }) => ({ text: name || id, value: id })),
      assignees: (users ?? []).map(({ userId, name }) => ({ text: name, value: userId })),
    };
  }, [currentData, clientId, isFetching, clients, users]);
};

export type FilterChoices = ReturnType<typeof useFilterChoices>;
