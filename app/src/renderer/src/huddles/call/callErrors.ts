const CAPACITY_TEXT = /limit|capacity|quota/i;
const HTTP_TOO_MANY_REQUESTS = 429;

const KEYS_BY_NAME: Record<string, 'micDenied' | 'noMic' | 'micBusy'> = {
  NotAllowedError: 'micDenied',
  SecurityError: 'micDenied',
  NotFoundError: 'noMic',
  OverconstrainedError: 'noMic',
  NotReadableError: 'micBusy',
};

const isCapacityError = (error: unknown) =>
  (error as { status?: unknown } | null)?.status === HTTP_TOO_MANY_REQUESTS ||
  (error instanceof Error && CAPACITY_TEXT.test(error.message));

/** Why a call or its microphone failed: the key of a text. */
export const callErrorKey = (error: unknown) => {
  const known = error instanceof Error ? KEYS_BY_NAME[error.name] : undefined;
  return known ?? (isCapacityError(error) ? 'capacityFull' : 'connectError');
};

/** What people can mend at their own machine is no fault of the application. */
export const shouldReportCallError = (key: ReturnType<typeof callErrorKey>) =>
  !Object.values<string>(KEYS_BY_NAME).includes(key);
