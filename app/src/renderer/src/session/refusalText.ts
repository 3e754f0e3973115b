import type { FailureBody } from '@morvela/contract/envelope';

/** The server's words for somebody whom the identity provider knows, but Morvela does not. They are not meant for people. */
export const STRANGER = 'User not found in database';

/** What the server said about a refused request, else `silent`; nothing when no server answered. */
export const refusalText = (error: unknown, silent: string): string | undefined => {
  const body = (error as { data?: FailureBody } | null)?.data;
  if (typeof body !== 'object' || body === null) return undefined;
  const message = Array.isArray(body.message) ? body.message.join(' ') : body.message;
  return message || body.error || silent;
};
