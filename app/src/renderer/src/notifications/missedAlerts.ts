/** The server's notification of the same call must not alert a second time. */
const MISSED_ALERT_WINDOW_MS = 300_000;

const shownAt = new Map<string, number>();

export const noteMissedAlertShown = (threadId: string, now = Date.now()) => {
  for (const [thread, time] of shownAt) if (now - time > MISSED_ALERT_WINDOW_MS) shownAt.delete(thread);
  shownAt.set(threadId, now);
};

export const wasMissedAlertShown = (threadId: string | null, now = Date.now()): boolean => {
  const time = threadId ? shownAt.get(threadId) : undefined;
  return time !== undefined && now - time <= MISSED_ALERT_WINDOW_MS;
};

/** The conversation that a notification is about. */
export const threadFromLink = (linkPath: string | null) =>
  new URLSearchParams(linkPath?.split('?')[1]).get('thread');
