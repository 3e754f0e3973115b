/** An empty list has one page, too. */
export const lastPageOf = (total: number, limit: number) => Math.max(1, Math.ceil(total / limit));
