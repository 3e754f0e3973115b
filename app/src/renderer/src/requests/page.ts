import type { ApiEnvelope, PageMeta } from '@morvela/contract/envelope';
import { DEFAULT_PAGE_SIZE } from '../formatters/pageSizes.ts';

/** One page of a list whose pages are numbered. */
export type Page<Row> = {
  data: Row[];
  meta: Required<Pick<PageMeta, 'total' | 'page' | 'limit' | 'lastPage'>>;
};

/** An answer that says nothing of pages holds all there is. */
export const toPage = <Sent, Row>(
  { data, meta }: ApiEnvelope<Sent[] | undefined>,
  toRow: (sent: Sent) => Row,
): Page<Row> => {
  const rows = (data ?? []).map(toRow);
  return {
    data: rows,
    meta: { total: rows.length, page: 1, limit: DEFAULT_PAGE_SIZE, lastPage: 1, ...meta },
  };
};
