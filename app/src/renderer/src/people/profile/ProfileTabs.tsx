import { PERMISSIONS } from '@morvela/contract/permissions';
import type { FirmUser } from '@morvela/contract/users';
import { Card, Empty, ErrorState, Tabs } from '@morvela/ui';
import { type ReactNode, useState } from 'react';
import { useNavigate } from 'react-router';
import { useUpdateClientMutation } from '../../clients/clientsApi.ts';
import type { ClientRow } from '../../clients/clientRow.ts';
import { ClientsTable } from '../../clients/ClientsTable.tsx';
import { DEFAULT_PAGE_SIZE } from '../../formatters/pageSizes.ts';
import { INBOX_CHANNEL_PERMISSIONS } from '../../inbox/inboxChannels.ts';
import { userManagementTexts } from '../../locales/enUserManagement.ts';
import { NAV_PATHS } from '../../navigation/navPaths.ts';
import { OPENS_TASKS, usePermissions } from '../../permissions/usePermissions.ts';
import { path } from '../../requests/baseApi.ts';
import { UserTaskList } from '../../tasks/list/UserTaskList.tsx';
import { taskPath } from '../../tasks/taskPath.ts';
import type { TriageTask } from '../../tasks/taskRecords.ts';
import { LoadingLine } from '../../widgets/LoadingLine.tsx';
import { TablePagination } from '../../widgets/TablePagination.tsx';
import { ProfileDetails } from './ProfileDetails.tsx';
import type { MemberWork, PagedWork } from './useMemberWork.ts';

const TAB_KEYS = ['active', 'past', 'clients', 'revenue', 'details'] as const;
type TabKey = (typeof TAB_KEYS)[number];

type Props = { member: FirmUser; work: MemberWork };

export const ProfileTabs = ({ member, work }: Props) => {
  const { t } = userManagementTexts;
  const [tab, setTab] = useState<TabKey>('active');
  return (
    <>
      <Tabs
        items={TAB_KEYS.map(key => ({ key, label: t(`profile.tabs.${key}`) }))}
        activeKey={tab}
        onChange={setTab}
        className="shrink-0"
      />
      {tab === 'active' && (
        <TaskPanel work={work.active} emptyText={t('profile.noTasks', 'No active tasks found.')} />
      )}
      {tab === 'past' && (
        <TaskPanel work={work.past} emptyText={t('profile.noPastTasks', 'No past tasks found.')} />
      )}
      {tab === 'clients' && <ClientPanel work={work.clients} />}
      {tab === 'revenue' && (
        <Card>
          <h2 className="m-0 text-base font-semibold text-neutral-900">
            {t('profile.revenue.unavailableTitle')}
          </h2>
          <p className="m-0 mt-1 text-[13px] text-neutral-600">
            {t('profile.revenue.unavailableDescription')}
          </p>
        </Card>
      )}
      {tab === 'details' && <ProfileDetails member={member} activeTasks={work.counts.active} />}
    </>
  );
};

type PanelProps = { work: PagedWork<unknown>; loadingText: string; children: ReactNode };

/** A page of a list, with the way to its others. */
const WorkPanel = ({ work, loadingText, children }: PanelProps) => {
  const { t } = userManagementTexts;
  const { rows, total = 0, page, isFetching, reload, openPage } = work;
  return (
    <div className="overflow-hidden rounded-lg border bg-surface-card">
      {rows && children}
      {!rows && reload && (
        <ErrorState title={t('profile.workFailed')} retryLabel={t('common.tryAgain')} onRetry={reload} />
      )}
      {!rows && isFetching && <LoadingLine>{loadingText}</LoadingLine>}
      {total > 0 && (
        <TablePagination
          total={total}
          page={page}
          pageSize={DEFAULT_PAGE_SIZE}
          showSizeChanger={false}
          loading={isFetching}
          onChange={openPage}
        />
      )}
    </div>
  );
};

const TaskPanel = ({ work, emptyText }: { work: PagedWork<TriageTask>; emptyText: string }) => {
  const navigate = useNavigate();
  const { rows = [] } = work;
  return (
    <WorkPanel work={work} loadingText={userManagementTexts.t('profile.loadingTasks', 'Loading tasks...')}>
      {rows.length > 0 ? (
        <UserTaskList tasks={rows} onTaskClick={id => void navigate(taskPath(id))} />
      ) : (
        <Empty description={emptyText} />
      )}
    </WorkPanel>
  );
};

const MAY_ASSIGN = [
  PERMISSIONS.SETTINGS_ROLES_MANAGE,
  PERMISSIONS.CLIENTS_ASSIGN,
  PERMISSIONS.CLIENTS_UPDATE,
];

const ClientPanel = ({ work }: { work: PagedWork<ClientRow> }) => {
  const { t } = userManagementTexts;
  const navigate = useNavigate();
  const { hasAny } = usePermissions();
  const [updateClient] = useUpdateClientMutation();
  return (
    <>
      <p className="m-0 text-[13px] text-neutral-500">
        {t('profile.clients.hint', 'Clients assigned to this team member.')}
      </p>
      <WorkPanel work={work} loadingText={t('profile.loadingClients')}>
        <div className="overflow-x-auto">
          <ClientsTable
            clients={work.rows ?? []}
            showActiveTasks={false}
            onClientClick={id => void navigate(`${NAV_PATHS.clients}${path`/${id}`}`)}
            onTasksClick={
              hasAny(OPENS_TASKS)
                ? id => void navigate(`${NAV_PATHS.taskTriage}?clientId=${encodeURIComponent(id)}`)
                : undefined
            }
            onMessagesClick={
              hasAny(INBOX_CHANNEL_PERMISSIONS) ? () => void navigate(NAV_PATHS.inbox) : undefined
            }
            onAssignClient={
              hasAny(MAY_ASSIGN)
                ? (id, assignedToUserId) => void updateClient({ id, body: { assignedToUserId } })
                : undefined
            }
          />
        </div>
      </WorkPanel>
    </>
  );
};
