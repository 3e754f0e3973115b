import { AvatarInitials, Button, DataTable, type DataTableProps, StatusPill } from '@morvela/ui';
import { Eye, Trash2 } from 'lucide-react';
import { formatInvoiceAmount } from '../../formatters/rupees.ts';
import { componentsTexts } from '../../locales/enComponents.ts';
import { financesTexts } from '../../locales/enFinances.ts';
import { TableHeaderLabel } from '../../widgets/TableHeaderLabel.tsx';
import {
  canEditInvoice,
  type FinanceInvoice,
  INVOICE_STATUS_INTENT,
  invoiceGst,
  invoiceStatusLabel,
  invoiceTotal,
} from '../financeInvoice.ts';

type Columns = NonNullable<DataTableProps<FinanceInvoice>['columns']>;

type Props = {
  invoices: FinanceInvoice[];
  loading: boolean;
  onOpen: (id: string) => void;
  /** Without it, nobody is offered to delete drafts. */
  onDelete?: (id: string) => Promise<void>;
};

/** A click on a header sorts the rows that are there. */
export const InvoicesTable = ({ invoices, loading, onOpen, onDelete }: Props) => (
  <DataTable<FinanceInvoice>
    rowKey="id"
    size="small"
    className="[&_.ant-table-row]:cursor-pointer"
    columns={columnsOf(onOpen, onDelete)}
    dataSource={invoices}
    pagination={false}
    loading={loading}
    sticky
    scroll={{ x: 'max-content' }}
    onRow={({ id }) => ({ onClick: () => onOpen(id) })}
  />
);

/** Where the window has less room, names and services give way to the figures. */
const TEXT_WIDTH = 'max-w-[clamp(8.5rem,13cqw,12rem)]';

const numberOf = ({ number, id }: FinanceInvoice) => number || id;

const columnsOf = (onOpen: Props['onOpen'], onDelete: Props['onDelete']): Columns => {
  const { t } = componentsTexts;
  const amount = (name: ColumnName, amountOf: (invoice: FinanceInvoice) => number, className = '') => ({
    ...head(name),
    align: 'right' as const,
    sorter: (one: FinanceInvoice, other: FinanceInvoice) => amountOf(one) - amountOf(other),
    render: (_: unknown, invoice: FinanceInvoice) => (
      <span className={`whitespace-nowrap ${className}`}>{formatInvoiceAmount(amountOf(invoice))}</span>
    ),
  });
  return [
    {
      ...head('invoiceNo'),
      sorter: (one, other) => numberOf(one).localeCompare(numberOf(other)),
      render: (_, invoice) => <span className="font-mono whitespace-nowrap">{numberOf(invoice)}</span>,
    },
    {
      ...head('type'),
      render: (_, { source }) => (
        <StatusPill status={source === 'circle' ? 'indigo' : 'primary'}>
          {t(source === 'circle' ? 'invoicesTab.typeCircle' : 'invoicesTab.typeTask')}
        </StatusPill>
      ),
    },
    {
      ...head('client'),
      render: (_, { client, clientAv, clientAvColor }) => (
        <span className={`flex items-center gap-2 ${TEXT_WIDTH}`}>
          <AvatarInitials initials={clientAv} gradient={clientAvColor} size={26} shape="square" />
          <span title={client} className="truncate">
            {client}
          </span>
        </span>
      ),
    },
    {
      ...head('service'),
      render: (_, { service }) => (
        <span title={service} className={`block truncate ${TEXT_WIDTH}`}>
          {service}
        </span>
      ),
    },
    amount('amount', ({ subtotal }) => subtotal),
    amount('gst', invoiceGst),
    amount('total', invoiceTotal, 'font-bold'),
    {
      ...head('dueDate'),
      render: (_, { due, status }) => (
        <span className={`whitespace-nowrap ${status === 'overdue' ? 'text-danger-600' : ''}`}>{due}</span>
      ),
    },
    {
      ...head('status'),
      sorter: (one, other) => one.status.localeCompare(other.status),
      render: (_, { status }) => (
        <StatusPill status={INVOICE_STATUS_INTENT[status]}>{invoiceStatusLabel(status)}</StatusPill>
      ),
    },
    {
      ...head('actions'),
      fixed: 'right',
      render: (_, { id, status }) => (
        // The row opens the invoice; who only deletes a draft stays here.
        <span role="presentation" className="flex gap-2" onClick={event => event.stopPropagation()}>
          <Button size="small" icon={<Eye size={14} />} onClick={() => onOpen(id)}>
            {t('invoicesTab.view')}
          </Button>
          {onDelete && (
            <Button
              size="small"
              danger
              aria-label={financesTexts.t('detail.deleteTitle')}
              icon={<Trash2 size={14} />}
              disabled={!canEditInvoice(status)}
              onClick={() => void onDelete(id)}
            />
          )}
        </span>
      ),
    },
  ];
};

type ColumnName =
  | 'invoiceNo'
  | 'type'
  | 'client'
  | 'service'
  | 'amount'
  | 'gst'
  | 'total'
  | 'dueDate'
  | 'status'
  | 'actions';

const head = (name: ColumnName) => ({
  key: name,
  title: <TableHeaderLabel>{componentsTexts.t(`invoicesTab.columns.${name}`)}</TableHeaderLabel>,
});
