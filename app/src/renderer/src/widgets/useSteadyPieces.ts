import { useMemo, useState } from 'react';

/** Cuts a list into pieces that keep their items while it grows at both ends: only the outermost ones change. */
export const useSteadyPieces = <Item extends { id: string }>(items: readonly Item[], length: number) => {
  const [anchorId, setAnchorId] = useState<string>();
  const firstId = items[0]?.id;
  const anchor = items.findIndex(({ id }) => id === anchorId);
  // They are counted from the item that was the first one at the beginning.
  if (anchor === -1 && firstId !== anchorId) setAnchorId(firstId);
  return useMemo(() => {
    const pieces = Map.groupBy(items, (_item, index) => Math.floor((index - anchor) / length));
    return Array.from(pieces, ([key, itemsOfPiece]) => ({ key, items: itemsOfPiece }));
  }, [items, anchor, length]);
};
