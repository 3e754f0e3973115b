import type { SocketTicket } from '@morvela/contract/auth';
import type { ApiEnvelope } from '@morvela/contract/envelope';
import { baseQueryWithReauth } from '../session/baseQueryWithReauth.ts';
import { store } from '../store/store.ts';

/** On a dead line a request hangs until somebody gives it up, and with it every attempt to connect. */
const TICKET_TIMEOUT_MS = 5000;

/**
 * A ticket for one connection in the active firm, or nothing. Sent like every request, so a token that has expired is
 * renewed, and whoever is refused learns why and is signed out.
 */
export const fetchConnectTicket = async (left: AbortSignal): Promise<string | null> => {
  const { accessToken, user } = store.getState().auth;
  if (!accessToken || !user?.activeFirmId) return null;
  const request = { url: '/ws/ticket', method: 'POST', timeout: TICKET_TIMEOUT_MS };
  const sender = { ...store, signal: left, abort: () => {}, extra: undefined };
  const answer = await baseQueryWithReauth(
    request,
    { ...sender, endpoint: 'connectTicket', type: 'mutation' },
    {},
  );
  const { data } = (answer.data ?? {}) as Partial<ApiEnvelope<Partial<SocketTicket>>>;
  return typeof data?.ticket === 'string' ? data.ticket : null;
};
