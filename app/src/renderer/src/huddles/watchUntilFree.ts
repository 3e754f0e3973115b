const FREE_WATCH_POLL_MS = 20_000;
const FREE_WATCH_MAX_MS = 30 * 60_000;

/** The watch of each colleague, by the function that stops it. */
const watches = new Map<string, () => void>();

/**
 * Calls back once the colleague is in no call any more, or never if that takes over half an hour. A new watch
 * takes the place of the colleague's old one.
 */
export const watchUntilFree = (
  userId: string,
  readStatus: (userId: string) => Promise<string | undefined>,
  onFree: () => void,
  startedAt = Date.now(),
) => {
  watches.get(userId)?.();

  const look = async () => {
    if (Date.now() - startedAt >= FREE_WATCH_MAX_MS) {
      stop();
      return;
    }
    const status = await readStatus(userId).catch(() => undefined);
    if (!status || status === 'in_huddle' || watches.get(userId) !== stop) return;
    stop();
    onFree();
  };
  const timer = setInterval(() => void look(), FREE_WATCH_POLL_MS);
  const stop = () => {
    clearInterval(timer);
    if (watches.get(userId) === stop) watches.delete(userId);
  };
  watches.set(userId, stop);
  return stop;
};

/** Nobody is left to tell: the session is over, or another firm's colleagues count now. */
export const stopFreeWatches = () => {
  for (const stop of watches.values()) stop();
};
