/** Somewhat longer than the backend lets its own work take: it has the first word. */
export const ANSWER_TIMEOUT_MS = 35_000;

/** Files take their time on a slow line. */
export const FILE_TIMEOUT_MS = 600_000;
