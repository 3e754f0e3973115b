import type { InvoiceListQuery } from '@morvela/contract/invoices';
import { useState } from 'react';
import { DEFAULT_PAGE_SIZE } from '../../formatters/pageSizes.ts';
import { usePaused } from '../../widgets/usePaused.ts';
import { useGetInvoicesQuery } from '../invoicesApi.ts';

/** The filters of the list, in order, with what each asks for. */
export const INVOICE_FILTERS = {
  all: {},
  draft: { status: 'DRAFT' },
  sent: { status: 'SENT' },
  overdue: { status: 'OVERDUE' },
  paid: { status: 'PAID' },
  circle: { source: 'circle' },
} as const satisfies Record<string, InvoiceListQuery>;
export type InvoiceFilter = keyof typeof INVOICE_FILTERS;

const useInvoiceCount = (filter: InvoiceFilter) =>
  useGetInvoicesQuery({ ...INVOICE_FILTERS[filter], limit: 1 }).data?.meta.total;

/** A page of the firm's invoices, and what it was asked by. */
export const useInvoiceList = () => {
  const [filter, setFilter] = useState<InvoiceFilter>('all');
  const [search, setSearch] = useState('');
  const [{ page, pageSize }, setPaging] = useState({ page: 1, pageSize: DEFAULT_PAGE_SIZE });
  const answer = useGetInvoicesQuery({
    ...INVOICE_FILTERS[filter],
    search: usePaused(search) || undefined,
    page,
    limit: pageSize,
  });
  const counts: Record<InvoiceFilter, number | undefined> = {
    all: useInvoiceCount('all'),
    draft: useInvoiceCount('draft'),
    sent: useInvoiceCount('sent'),
    overdue: useInvoiceCount('overdue'),
    paid: useInvoiceCount('paid'),
    circle: useInvoiceCount('circle'),
  };
  const toFirstPage = () => setPaging(now => ({ ...now, page: 1 }));
  return {
    ...answer,
    counts,
    filter,
    chooseFilter: (chosen: InvoiceFilter) => {
      setFilter(chosen);
      toFirstPage();
    },
    search,
    type: (text: string) => {
      setSearch(text);
      toFirstPage();
    },
    openPage: (opened: number, size: number) => setPaging({ page: opened, pageSize: size }),
  };
};
