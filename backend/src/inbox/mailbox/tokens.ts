import { z } from 'zod';
import { Refusal } from '../../http/refusals.ts';
import { settings } from '../../settings.ts';

const PATIENCE_MS = 15_000;

const answered = z.object({
  access_token: z.string(),
  refresh_token: z.string().optional(),
  expires_in: z.coerce.number().default(3600),
  id_token: z.string().optional(),
});

const away = () => new Refusal(503, 'The mail provider does not answer. Please try again in a moment.');

/** Null where the provider says no, such as after the person has withdrawn the consent. */
export const askForTokens = async (
  provider: keyof typeof settings.mailboxes,
  asked: Record<string, string>,
) => {
  const { signIn } = settings.mailboxes[provider];
  if (!signIn?.clientId) return null;
  const client = {
    client_id: signIn.clientId,
    ...(signIn.clientSecret && { client_secret: signIn.clientSecret }),
  };
  const answer = await fetch(signIn.tokenUrl, {
    method: 'POST',
    body: new URLSearchParams({ ...client, ...asked }),
    signal: AbortSignal.timeout(PATIENCE_MS),
  }).catch(() => {
    throw away();
  });
  if (answer.status >= 500 || answer.status === 429) throw away();
  const { data } = answered.safeParse(await answer.json().catch(() => null));
  if (!answer.ok || !data) return null;
  return {
    accessToken: data.access_token,
    refreshToken: data.refresh_token,
    expiresAt: Date.now() + data.expires_in * 1000,
    idToken: data.id_token,
  };
};
