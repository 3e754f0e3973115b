/** Every answer of the backend arrives in this envelope. */
export type ApiEnvelope<Data, Meta = PageMeta> = {
  data: Data;
  meta?: Meta;
  message?: string;
};

/** Paging of a list: numbered pages, or a cursor with `hasMore`. */
export type PageMeta = {
  total?: number;
  page?: number;
  limit?: number;
  lastPage?: number;
  hasMore?: boolean;
  nextCursor?: string | null;
};

/** The body of a refused request. `message` is written for the person who sees it. */
export type FailureBody = {
  message?: string | string[];
  error?: string;
  code?: string;
};
