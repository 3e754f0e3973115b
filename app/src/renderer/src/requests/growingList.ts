/*
 * Lists that grow page by page in one entry of the cache: further pages come behind, what is new comes in front.
 */
type Item = { id: string };

const without = <One extends Item>(items: readonly One[], others: readonly One[]) => {
  const ids = new Set(others.map(item => item.id));
  return items.filter(item => !ids.has(item.id));
};

export const append = <One extends Item>(held: One[], older: readonly One[]) => {
  held.push(...without(older, held));
};

type Fresh<One> = {
  /** Whether the list goes on behind the fresh page. */
  hasMore: boolean;
  versionOf?: (item: One) => string;
};

/**
 * Fresh items come first and take the place of older copies. When the last one on their page isn't as it was, more has
 * changed than fits on it, as after a long time without a connection: what is held goes, and comes again with its own
 * pages. Newer ones say nothing: a frame may have brought them before the rest was asked for. Answers whether it did.
 */
export const putInFront = <One extends Item>(
  held: One[],
  fresh: readonly One[],
  { hasMore, versionOf = ({ id }) => id }: Fresh<One>,
): boolean => {
  const oldest = fresh.at(-1);
  const hasGap = hasMore && !(oldest && held.some(item => versionOf(item) === versionOf(oldest)));
  held.splice(0, held.length, ...fresh, ...(hasGap ? [] : without(held, fresh)));
  return hasGap;
};
