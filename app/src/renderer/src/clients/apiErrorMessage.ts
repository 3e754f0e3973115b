import type { FailureBody } from '@morvela/contract/envelope';

/** What a form says about a failed call: the server's own words, if it has any. */
export const apiErrorMessage = (error: unknown, fallback: string): string => {
  const { message } = (error as { data?: Partial<FailureBody> } | undefined)?.data ?? {};
  if (Array.isArray(message)) return message.join(', ') || fallback;
  return typeof message === 'string' && message.trim() ? message : fallback;
};
