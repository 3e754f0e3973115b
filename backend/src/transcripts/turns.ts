/** In milliseconds since 1970. */
export type Speech = { userId: string; start: number; end: number };

const LONGEST_TURN_MS = 60_000;
/** Who stops for longer than this begins anew. */
const PAUSE_MS = 3000;

/**
 * What each person said in one go, in the order in which they began: short enough to be written down at once, and with a
 * break wherever another took over.
 */
export const planTurns = (speech: readonly Speech[]): Speech[] => {
  const turns: Speech[] = [];
  // Nobody speaks twice at once, whatever their window reports: each turn is written down at a price.
  const plannedUntil = new Map<string, number>();
  for (const { userId, start, end } of speech.toSorted((one, other) => one.start - other.start)) {
    const span = { userId, start: Math.max(start, plannedUntil.get(userId) ?? start), end };
    if (span.start >= end) continue;
    plannedUntil.set(userId, end);
    const last = turns.at(-1);
    const goesOn =
      last?.userId === span.userId &&
      span.start - last.end < PAUSE_MS &&
      span.end - last.start <= LONGEST_TURN_MS;
    if (goesOn) last.end = Math.max(last.end, span.end);
    else turns.push(...inPieces(span));
  }
  return turns;
};

const inPieces = ({ userId, start, end }: Speech) => {
  const count = Math.max(1, Math.ceil((end - start) / LONGEST_TURN_MS));
  return Array.from({ length: count }, (_, index) => ({
    userId,
    start: start + index * LONGEST_TURN_MS,
    end: Math.min(end, start + (index + 1) * LONGEST_TURN_MS),
  }));
};
