import {
  AvatarInitials,
  Button,
  DataTable,
  type DataTableProps,
  RiskScore,
  StatusPill,
  Tooltip,
} from '@morvela/ui';
import { KeyRound, Pencil } from 'lucide-react';
import type { MouseEvent } from 'react';
import { widgetsTexts } from '../locales/enWidgets.ts';
import { type FilterOption, withAllOption } from '../widgets/allFilter.ts';
import { openableRow } from '../widgets/openableRow.ts';
import { TableHeaderLabel } from '../widgets/TableHeaderLabel.tsx';
import type { SortOrder } from '../widgets/tableFiltersSlice.ts';
import { ClientAssigneeSelect } from './ClientAssigneeSelect.tsx';
import type { ClientRow, DueState } from './clientRow.ts';
import { EnrichmentBadge } from './enrichment/EnrichmentBadge.tsx';
import { type clientRowActions, NO_GROUP_FILTER } from './register/clientFilters.ts';
import { TeamFilter } from './TeamFilter.tsx';

export type ClientTableRow = ClientRow & { actions?: ReturnType<typeof clientRowActions> };
type ColumnKey =
  | 'client'
  | 'status'
  | 'group'
  | 'industry'
  | 'risk'
  | 'tasks'
  | 'deadline'
  | 'team'
  | 'actions';
export type ClientTableChange = {
  filters: Partial<Record<ColumnKey, unknown>>;
  sortColumnKey: string | null;
  sortOrder: SortOrder | null;
};

type Props = {
  clients: ClientTableRow[];
  onClientClick: (id: string) => void;
  onTasksClick: (id: string) => void;
  onMessagesClick?: (id: string) => void;
  onEdit?: (id: string) => void;
  onRegenerate?: (id: string) => void;
  /** Whose new password is on its way. */
  regeneratingId?: string;
  sortColumnKey?: string | null;
  sortOrder?: SortOrder | null;
  filteredValues?: Partial<Record<ColumnKey, string[]>>;
  groupOptions?: string[];
  onChange?: (change: ClientTableChange) => void;
  onTeamFilterChange?: (values: string[]) => void;
  onAssignClient?: (clientId: string, userId: string | null) => void;
  rowSelection?: DataTableProps<ClientTableRow>['rowSelection'];
  loading?: boolean;
  showStatus?: boolean;
  showActiveTasks?: boolean;
};

type Columns = NonNullable<DataTableProps<ClientTableRow>['columns']>;

const DUE_STATE_CLASS: Record<DueState, string> = {
  overdue: 'font-semibold text-danger-600',
  soon: 'text-attention-500',
  normal: 'text-neutral-600',
};

const stay = (event: MouseEvent) => event.stopPropagation();

/** Clients in rows. Sort and filters are the caller's, and offered only where one hears of them. */
export const ClientsTable = (props: Props) => {
  const { clients, onClientClick, onChange, rowSelection, loading = false } = props;
  return (
    <DataTable<ClientTableRow>
      rowKey="id"
      columns={columnsOf(props)}
      dataSource={clients}
      pagination={false}
      loading={loading}
      sticky
      scroll={{ x: 'max-content' }}
      rowSelection={rowSelection}
      onRow={({ id }) => openableRow(() => onClientClick(id))}
      onChange={(_page, filters, sorter) => {
        const sort = Array.isArray(sorter) ? sorter[0] : sorter;
        const sortOrder = sort?.order ?? null;
        onChange?.({ filters, sortOrder, sortColumnKey: sortOrder ? String(sort?.columnKey) : null });
      }}
    />
  );
};

const head = (key: ColumnKey, title: string) => ({
  key,
  title: <TableHeaderLabel>{title}</TableHeaderLabel>,
});

const columnsOf = (props: Props): Columns => {
  const { t } = widgetsTexts;
  const { sortColumnKey, sortOrder, filteredValues, groupOptions = [], onTeamFilterChange } = props;
  const all = t('clientsTable.filters.all', 'All');
  const sorted = (key: ColumnKey) =>
    props.onChange && { sorter: true, sortOrder: sortColumnKey === key ? sortOrder : null };
  const filtered = (key: ColumnKey, options: FilterOption[], filterSearch = false) =>
    props.onChange && {
      filters: withAllOption(options, all),
      filterMultiple: false,
      filterSearch,
      filteredValue: filteredValues?.[key] ?? null,
    };
  const columns: (Columns[number] | false)[] = [
    {
      ...head('client', t('clientsTable.columns.client')),
      ...sorted('client'),
      render: (_, row) => <ClientCell {...row} />,
    },
    props.showStatus !== false && {
      ...head('status', t('clientsTable.columns.status')),
      render: (_, { isActive }) => (
        <StatusPill status={isActive ? 'success' : 'neutral'}>
          {t(isActive ? 'clientsTable.active' : 'clientsTable.inactive')}
        </StatusPill>
      ),
    },
    {
      ...head('group', t('clientsTable.columns.group')),
      ...filtered(
        'group',
        [
          { text: t('clientsTable.filters.noGroup'), value: NO_GROUP_FILTER },
          ...groupOptions.map(name => ({ text: name, value: name })),
        ],
        true,
      ),
      render: (_, { group }) =>
        group ? (
          <StatusPill status="indigo">{group}</StatusPill>
        ) : (
          <span className="text-neutral-400">—</span>
        ),
    },
    {
      ...head('industry', t('clientsTable.columns.industry')),
      ...filtered('industry', [
        { text: t('clientsTable.filters.individual'), value: 'INDIVIDUAL' },
        { text: t('clientsTable.filters.company'), value: 'COMPANY' },
      ]),
      render: (_, { industry }) => <StatusPill status="neutral">{industry}</StatusPill>,
    },
    {
      ...head('risk', t('clientsTable.columns.riskScore')),
      render: (_, { riskLevel, riskScore }) => <RiskScore level={riskLevel} value={riskScore} />,
    },
    props.showActiveTasks !== false && {
      ...head('tasks', t('clientsTable.columns.activeTasks')),
      ...sorted('tasks'),
      ...filtered('tasks', [
        { text: t('clientsTable.filters.hasTasks'), value: 'has' },
        { text: t('clientsTable.filters.noTasks'), value: 'none' },
      ]),
      render: (_, { activeTasks }) => (
        <StatusPill status={activeTasks.intent}>{activeTasks.label}</StatusPill>
      ),
    },
    {
      ...head('deadline', t('clientsTable.columns.deadline')),
      ...sorted('deadline'),
      ...filtered('deadline', [
        { text: t('clientsTable.filters.overdue'), value: 'overdue' },
        { text: t('clientsTable.filters.upcoming'), value: 'upcoming' },
        { text: t('clientsTable.filters.noDeadline'), value: 'none' },
      ]),
      render: (_, { deadline, dueState }) => (
        <span className={`whitespace-nowrap ${DUE_STATE_CLASS[dueState]}`}>{deadline}</span>
      ),
    },
    {
      ...head('team', t('clientsTable.columns.team')),
      ...(onTeamFilterChange && {
        title: (
          <span className="flex items-center justify-between gap-1">
            <TableHeaderLabel>{t('clientsTable.columns.team')}</TableHeaderLabel>
            <TeamFilter chosen={filteredValues?.team ?? []} onChange={onTeamFilterChange} />
          </span>
        ),
      }),
      render: (_, row) => <TeamCell row={row} {...props} />,
    },
    {
      ...head('actions', t('clientsTable.columns.actions')),
      fixed: 'right',
      render: (_, row) => <RowActions row={row} {...props} />,
    },
  ];
  return columns.filter(column => column !== false);
};

const ClientCell = (row: ClientTableRow) => (
  <div className="flex max-w-80 min-w-52 items-center gap-3">
    <AvatarInitials initials={row.initials} gradient={row.gradient} size={34} shape="square" />
    <div className="min-w-0">
      <div className="flex items-center gap-1.5">
        <span title={row.name} className="truncate font-semibold text-neutral-900">
          {row.name}
        </span>
        {row.enrichmentStatus && (
          <EnrichmentBadge
            status={row.enrichmentStatus}
            errorCode={row.enrichmentErrorCode}
            errorText={row.enrichmentError}
          />
        )}
        {row.isManual && (
          <StatusPill status="neutral" size="sm">
            {widgetsTexts.t('clientsTable.sourceManual')}
          </StatusPill>
        )}
      </div>
      <div title={row.gstin} className="truncate font-mono text-xs text-neutral-500">
        {row.gstin}
      </div>
    </div>
  </div>
);

type CellProps = Props & { row: ClientTableRow };

const TeamCell = ({ row, onAssignClient }: CellProps) => {
  const { team, actions, id, assignedTo, assignedToUserId } = row;
  if (!onAssignClient || actions?.canAssign === false)
    return (
      <span className="flex items-center gap-2 whitespace-nowrap">
        <AvatarInitials initials={team.initials} gradient={team.gradient} size={28} />
        {team.name}
      </span>
    );
  return (
    // The row opens the client; who only chooses somebody stays here.
    <span role="presentation" onClick={stay}>
      <ClientAssigneeSelect
        label={widgetsTexts.t('clientsTable.columns.team')}
        className="w-44"
        assignedTo={assignedTo}
        assignedToUserId={assignedToUserId}
        onChange={userId => onAssignClient(id, userId)}
      />
    </span>
  );
};

const RowActions = ({
  row,
  onTasksClick,
  onMessagesClick,
  onEdit,
  onRegenerate,
  regeneratingId,
}: CellProps) => {
  const { t } = widgetsTexts;
  const { id, actions, passwordAlreadyChanged: hasOwnPassword = false } = row;
  const act = (run: (id: string) => void) => (event: MouseEvent) => {
    event.stopPropagation();
    run(id);
  };
  const regenerateLabel = t(hasOwnPassword ? 'clientsTable.regenerateDisabled' : 'clientsTable.regenerate');
  return (
    <span className="flex items-center gap-0.5">
      <Button size="small" variant="text" className="px-1.5 text-xs" onClick={act(onTasksClick)}>
        {t('clientsTable.tasks')}
      </Button>
      {onMessagesClick && (
        <Button size="small" variant="text" className="px-1.5 text-xs" onClick={act(onMessagesClick)}>
          {t('clientsTable.messages')}
        </Button>
      )}
      {onEdit && actions?.canEdit !== false && (
        <Tooltip title={t('clientsTable.edit')}>
          <Button
            size="small"
            variant="text"
            aria-label={t('clientsTable.edit')}
            icon={<Pencil size={14} />}
            onClick={act(onEdit)}
          />
        </Tooltip>
      )}
      {onRegenerate && actions?.canRegenerate !== false && (
        <Tooltip title={regenerateLabel}>
          {/* A disabled button hears no pointer; what is around it does. */}
          <span role="presentation" onClick={stay}>
            <Button
              size="small"
              variant="text"
              aria-label={t('clientsTable.regenerate')}
              icon={<KeyRound size={14} />}
              disabled={hasOwnPassword}
              loading={regeneratingId === id}
              onClick={act(onRegenerate)}
            />
          </span>
        </Tooltip>
      )}
    </span>
  );
};
