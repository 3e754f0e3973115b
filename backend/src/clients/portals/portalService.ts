import { ENRICHMENT_ERROR_CODES, type EnrichmentErrorCode } from '@morvela/contract/clients';
import { exactText } from '@morvela/contract/texts';
import { z } from 'zod';
import { settings } from '../../settings.ts';
import { PortalFailure, type PortalLogin, portalNotice, portalProfile, type Portals } from './portals.ts';

/** A portal may take minutes to let somebody in. */
const LONGEST_MS = 4 * 60_000;

const failure = z.object({ code: exactText(50).optional(), message: exactText(1000).optional() });

/**
 * The government portals have no public interface, so whoever can read them puts a service between. It answers:
 *
 *     POST {MORVELA_PORTALS_URL}/profile    → { "details": { "name": "…", … }, "values": { "Taxpayer Type": "Regular", … } }
 *     POST {MORVELA_PORTALS_URL}/notices    → { "notices": [{ "noticeRef": "…", … }] }
 *
 * Both get { "portalType": "GST" or "INCOME_TAX", "pan": "…", "username": "…", "password": "…" } and, where it is set,
 * `Authorization: Bearer {MORVELA_PORTALS_KEY}`. `portals.ts` lists the fields. What fails is answered with a status of
 * 400 or above and { "code": one of ENRICHMENT_ERROR_CODES, "message": "…" }.
 */
export const portalService: Portals = {
  readProfile: (login, signal) => ask('profile', login, signal, portalProfile),
  readNotices: async (login, signal) => (await ask('notices', login, signal, portalNotices)).notices,
};

const portalNotices = z.object({ notices: z.array(portalNotice).max(10_000) });

const ask = async <Answer>(
  what: string,
  login: PortalLogin,
  signal: AbortSignal,
  schema: z.ZodType<Answer>,
): Promise<Answer> => {
  const { url, key } = settings.portals;
  let response: Response;
  try {
    response = await fetch(`${url}/${what}`, {
      method: 'POST',
      headers: { 'content-type': 'application/json', ...(key && { authorization: `Bearer ${key}` }) },
      body: JSON.stringify(login),
      signal: AbortSignal.any([signal, AbortSignal.timeout(LONGEST_MS)]),
    });
  } catch (error) {
    // The job is taken from us, which tells nothing of the portal.
    signal.throwIfAborted();
    const isLate = error instanceof Error && error.name === 'TimeoutError';
    throw isLate
      ? new PortalFailure('PORTAL_TIMEOUT', 'The portal took too long to answer.')
      : new PortalFailure('PORTAL_UNREACHABLE', 'The service that reads the portals could not be reached.');
  }
  const answer: unknown = await response.json().catch(() => null);
  if (response.ok) {
    const { data } = schema.safeParse(answer);
    if (data) return data;
    throw new PortalFailure('PORTAL_CHANGED', 'The portal answered in a form that is not known.');
  }
  const { code, message = `The portal could not be read (${response.status}).` } =
    failure.safeParse(answer).data ?? {};
  throw new PortalFailure(isKnown(code) ? code : 'INTERNAL_ERROR', withoutPassword(message, login));
};

/** Everybody who sees the client reads the message, and it may repeat what was sent there. */
const withoutPassword = (message: string, { password }: PortalLogin) =>
  password ? message.replaceAll(password, '••••') : message;

const isKnown = (code: string | undefined): code is EnrichmentErrorCode =>
  ENRICHMENT_ERROR_CODES.some(known => known === code);
