import type { NavigationType } from 'react-router';

/** Where the user stands among the page's history entries that the frame has seen. */
type HistoryTrack = {
  keys: string[];
  position: number;
  highest: number;
  canGoBack: boolean;
  canGoForward: boolean;
};

/** `index` is the entry's place in the page's history, where the router recorded one. */
type HistoryMove = { kind: `${NavigationType}`; key: string; index: number | null };

export const startTrack = (key: string): HistoryTrack => ({
  keys: [key],
  position: 0,
  highest: 0,
  canGoBack: false,
  canGoForward: false,
});

const placeInTrack = ({ keys, position, highest }: HistoryTrack, { kind, key, index }: HistoryMove) => {
  if (kind === 'PUSH') {
    const next = position + 1;
    return { keys: [...keys.slice(0, next), key], position: next, highest: index ?? next };
  }
  if (kind === 'REPLACE') return { keys: keys.with(position, key), position, highest };
  const known = keys.lastIndexOf(key);
  return known >= 0
    ? { keys, position: known, highest }
    : { keys: [...keys, key], position: keys.length, highest };
};

export const followMove = (track: HistoryTrack, move: HistoryMove): HistoryTrack => {
  const placed = placeInTrack(track, move);
  const here = move.index ?? placed.position;
  const highest = Math.max(placed.highest, here);
  return { ...placed, highest, canGoBack: here > 0, canGoForward: here < highest };
};
