import { countAttempts } from '../../http/attempts.ts';
import { tooManyRequests } from '../../http/refusals.ts';

const visits = countAttempts('portal-visits', 10, 5 * 60_000);

/** A portal locks the account of whoever keeps signing in, so nobody sends us there again and again for one client. */
export const countPortalVisit = async (clientId: string) => {
  if (!(await visits.allow(clientId)))
    throw tooManyRequests('The portals were just asked about this client. Please wait a few minutes.');
};
