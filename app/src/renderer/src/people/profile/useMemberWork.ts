import { PERMISSIONS } from '@morvela/contract/permissions';
import type { FirmUser } from '@morvela/contract/users';
import { useState } from 'react';
import { DEFAULT_PAGE_SIZE } from '../../formatters/pageSizes.ts';
import { OPENS_TASKS, usePermissions } from '../../permissions/usePermissions.ts';
import type { Page } from '../../requests/page.ts';
import {
  useGetUserActiveTasksQuery,
  useGetUserClientsQuery,
  useGetUserTasksQuery,
} from '../memberWorkApi.ts';

type Answer<Row> = {
  data?: Page<Row>;
  currentData?: Page<Row>;
  isFetching: boolean;
  isError: boolean;
  refetch: () => unknown;
};

/** A list of the profile, and the way to its other pages. */
const toPagedWork = <Row>(answer: Answer<Row>, page: number, openPage: (page: number) => void) => {
  const { data, currentData, isFetching, isError, refetch } = answer;
  const lastPage = Math.max(1, currentData?.meta.lastPage ?? page);
  if (!isFetching && page > lastPage) openPage(lastPage);
  return {
    rows: currentData?.data,
    total: data?.meta.total,
    page,
    isFetching,
    reload: isError && !isFetching ? () => void refetch() : undefined,
    openPage,
  };
};

export type PagedWork<Row> = Omit<ReturnType<typeof toPagedWork>, 'rows'> & { rows: Row[] | undefined };

/** What somebody has to do, has done and looks after. All of it is asked for with the profile, for its figures. */
export const useMemberWork = ({ userId, activeTasksCount, assignedClientsCount }: FirmUser) => {
  const { has, hasAny } = usePermissions();
  const ofTasks = { skip: !hasAny(OPENS_TASKS) };
  const ofClients = { skip: !has(PERMISSIONS.CLIENTS_VIEW) };
  const asked = (page: number) => ({ id: userId, page, limit: DEFAULT_PAGE_SIZE });
  // Each page outlasts a look at another tab.
  const [activePage, openActive] = useState(1);
  const [pastPage, openPast] = useState(1);
  const [clientPage, openClients] = useState(1);
  const active = toPagedWork(useGetUserActiveTasksQuery(asked(activePage), ofTasks), activePage, openActive);
  const past = toPagedWork(useGetUserTasksQuery(asked(pastPage), ofTasks), pastPage, openPast);
  const clients = toPagedWork(useGetUserClientsQuery(asked(clientPage), ofClients), clientPage, openClients);
  return {
    active,
    past,
    clients,
    counts: {
      active: active.total ?? activeTasksCount ?? 0,
      past: past.total ?? 0,
      clients: clients.total ?? assignedClientsCount ?? 0,
    },
  };
};

export type MemberWork = ReturnType<typeof useMemberWork>;
