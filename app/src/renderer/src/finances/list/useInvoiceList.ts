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

const FIRST_PAGE = { page: 1, pageSize: DEFAULT_PAGE_SIZE };

/** What the list asks for before anybody has chosen or typed anything. */
export const FIRST_INVOICES = { page: FIRST_PAGE.page, limit: FIRST_PAGE.pageSize };

/** A page of the firm's invoices, and what it was asked by. */
export const useInvoiceList = () => {
  const [filter, setFilter] = useState<InvoiceFilter>('all');
  const [search, setSearch] = useState('');
  const [{ page, pageSize }, setPaging] = useState(FIRST_PAGE);
  const answer = useGetInvoicesQuery({
    ...INVOICE_FILTERS[filter],
    search: usePaused(search) || undefined,
    page,
    limit: pageSize,
  });
  const toFirstPage = () => setPaging(now => ({ ...now, page: 1 }));
  return {
    ...answer,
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
