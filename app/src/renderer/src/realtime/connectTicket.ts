import type { SocketTicket } from '@morvela/contract/auth';
import type { ApiEnvelope } from '@morvela/contract/envelope';
import { screenSettings } from '../../../shared/buildSettings.ts';
import { store } from '../store/store.ts';

/** On a dead line a request may hang for minutes, and with it every attempt to connect. */
const TICKET_TIMEOUT_MS = 10_000;

/** A ticket for one connection in the active firm, or nothing. */
export const fetchConnectTicket = async (): Promise<string | null> => {
  const { accessToken, user } = store.getState().auth;
  if (!accessToken || !user?.activeFirmId) return null;
  try {
    const answer = await fetch(`${screenSettings.backendUrl}/api/ws/ticket`, {
      method: 'POST',
      headers: { authorization: `Bearer ${accessToken}`, 'x-firm-id': user.activeFirmId },
      signal: AbortSignal.timeout(TICKET_TIMEOUT_MS),
    });
    if (!answer.ok) return null;
    const { data } = (await answer.json()) as ApiEnvelope<Partial<SocketTicket> | undefined>;
    return typeof data?.ticket === 'string' ? data.ticket : null;
  } catch {
    return null;
  }
};
