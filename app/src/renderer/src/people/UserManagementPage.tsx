import { PERMISSIONS } from '@morvela/contract/permissions';
import { Button, ErrorState, SearchBar } from '@morvela/ui';
import { CircleCheck, ShieldCheck, UserRoundPlus } from 'lucide-react';
import { useMemo, useState } from 'react';
import { useNavigate } from 'react-router';
import { DEFAULT_PAGE_SIZE } from '../formatters/pageSizes.ts';
import { userManagementTexts } from '../locales/enUserManagement.ts';
import { lateDialog } from '../loading/lateDialog.tsx';
import type { AskAhead } from '../loading/screen.tsx';
import { NAV_PATHS } from '../navigation/navPaths.ts';
import { useRoleCapabilities } from '../permissions/roleCapabilities.ts';
import { mayAny } from '../permissions/usePermissions.ts';
import { path } from '../requests/baseApi.ts';
import { useGetRolesQuery, useGetUsersPageQuery, usersApi } from '../users/usersApi.ts';
import { LoadingLine } from '../widgets/LoadingLine.tsx';
import { TablePagination } from '../widgets/TablePagination.tsx';
import { usePaused } from '../widgets/usePaused.ts';
import { FilterMenu } from './FilterMenu.tsx';
import { roleLabel, teamRoles } from './teamRoles.ts';
import { mapResponseToRecord } from './userRecord.ts';
import { UserTable } from './UserTable.tsx';

type StatusFilter = 'ALL' | 'ACTIVE' | 'INACTIVE';

const FIRST_PAGE = { page: 1, limit: DEFAULT_PAGE_SIZE };

const InviteUserModal = lateDialog(() => import('./InviteUserModal.tsx').then(file => file.InviteUserModal));

/** What the roster is asked for. Whatever changes who is listed begins at the first page. */
const useRosterFilters = () => {
  const [typed, setTyped] = useState('');
  const [roleId, setRoleId] = useState<string>();
  const [status, setStatus] = useState<StatusFilter>('ALL');
  const [paging, setPaging] = useState(FIRST_PAGE);
  const search = usePaused(typed);
  const { data: allRoles } = useGetRolesQuery();
  const roles = teamRoles(allRoles);
  // A role that is gone filters nothing.
  const role = roles.find(({ id }) => id === roleId);
  const isGone = allRoles !== undefined && !role;

  const beginAnewWith =
    <Value,>(change: (value: Value) => void) =>
    (value: Value) => {
      change(value);
      setPaging(({ limit }) => ({ page: 1, limit }));
    };
  return {
    typed,
    roles,
    role,
    status,
    type: beginAnewWith(setTyped),
    chooseRole: beginAnewWith(setRoleId),
    chooseStatus: beginAnewWith(setStatus),
    openPage: (page: number, limit: number) => setPaging({ page: limit === paging.limit ? page : 1, limit }),
    isTyping: typed.trim() !== search,
    asked: {
      ...paging,
      search: search || undefined,
      roleId: isGone ? undefined : roleId,
      includeInactive: true,
      isActive: status === 'ALL' ? undefined : status === 'ACTIVE',
    },
  };
};

/** The firm's people, with what each of them has to do. */
export const UserManagementPage = () => {
  const { t } = userManagementTexts;
  const navigate = useNavigate();
  const { isPartner: managesRoles } = useRoleCapabilities();
  const [isInviting, setIsInviting] = useState(false);
  const filters = useRosterFilters();
  const { asked, openPage } = filters;
  const { data, currentData, isFetching, isError, refetch } = useGetUsersPageQuery(asked);
  const records = useMemo(() => data?.data.map(mapResponseToRecord) ?? [], [data]);

  // Somebody else may have made the list shorter.
  const lastPage = Math.max(1, currentData?.meta.lastPage ?? asked.page);
  if (!isFetching && asked.page > lastPage) openPage(lastPage, asked.limit);

  return (
    <div className="flex h-full min-h-0 flex-col gap-3">
      <header className="flex flex-wrap items-center gap-2">
        <div className="mr-2">
          <h1 className="m-0 text-xl font-semibold text-neutral-900">{t('list.title', 'User Management')}</h1>
          <p className="m-0 text-[13px] text-neutral-500">
            {t('list.subtitle', 'Manage roles, workload and access for your team.')}
          </p>
        </div>
        <SearchBar
          value={filters.typed}
          onChange={filters.type}
          placeholder={t('list.searchPlaceholder')}
          className="max-w-80 min-w-44 flex-1"
        />
        <RosterFilters {...filters} />
        {managesRoles && (
          <Button
            variant="primary"
            icon={<UserRoundPlus size={14} />}
            className="ml-auto"
            onClick={() => setIsInviting(true)}
          >
            {t('list.addUser')}
          </Button>
        )}
      </header>
      {isError && !isFetching ? (
        <ErrorState
          title={t('list.loadFailed')}
          retryLabel={t('common.tryAgain')}
          onRetry={() => void refetch()}
        />
      ) : !data ? (
        <LoadingLine>{t('list.loading')}</LoadingLine>
      ) : (
        <div className="flex min-h-0 flex-1 flex-col overflow-hidden rounded-lg border bg-surface-card">
          <div className="min-h-0 flex-1 overflow-auto">
            <UserTable
              users={records}
              canEdit={managesRoles}
              loading={!currentData || filters.isTyping}
              onUserClick={id => void navigate(`${NAV_PATHS.userManagement}${path`/${id}`}`)}
            />
          </div>
          <TablePagination
            total={data.meta.total}
            page={asked.page}
            pageSize={asked.limit}
            loading={isFetching}
            onChange={openPage}
          />
        </div>
      )}
      {managesRoles && <InviteUserModal open={isInviting} onClose={() => setIsInviting(false)} />}
    </div>
  );
};

/** Asks for what the page shows when nobody has filtered anything yet. */
const askForFirstPeople: AskAhead = user => async dispatch => {
  if (!mayAny(user, [PERMISSIONS.USERS_VIEW])) return;
  const { getRoles, getUsersPage } = usersApi.endpoints;
  await Promise.all([
    dispatch(getUsersPage.initiate({ ...FIRST_PAGE, includeInactive: true }, { subscribe: false })),
    dispatch(getRoles.initiate(undefined, { subscribe: false })),
  ]);
};
UserManagementPage.askAhead = askForFirstPeople;

const RosterFilters = ({
  roles,
  role,
  status,
  chooseRole,
  chooseStatus,
}: ReturnType<typeof useRosterFilters>) => {
  const { t } = userManagementTexts;
  const statuses = [
    { value: 'ALL', label: t('list.allStatuses') },
    { value: 'ACTIVE', label: t('list.statusActive') },
    { value: 'INACTIVE', label: t('list.statusInactive') },
  ] as const;
  const statusLabel = t(status === 'ACTIVE' ? 'list.statusActive' : 'list.statusInactive');
  return (
    <>
      <FilterMenu<string | undefined>
        icon={<ShieldCheck />}
        label={role ? t('list.roleFilterActive', { role: roleLabel(role.name) }) : t('list.roleFilter')}
        value={role?.id}
        options={[
          { value: undefined, label: t('list.allRoles') },
          ...roles.map(({ id, name }) => ({ value: id, label: roleLabel(name) })),
        ]}
        onChange={chooseRole}
      />
      <FilterMenu<StatusFilter>
        icon={<CircleCheck />}
        label={
          status === 'ALL' ? t('list.statusFilter') : t('list.statusFilterActive', { status: statusLabel })
        }
        value={status}
        options={statuses}
        onChange={chooseStatus}
      />
    </>
  );
};
