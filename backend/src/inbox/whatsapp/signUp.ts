import { randomBytes } from 'node:crypto';
import type { CompleteWhatsAppSignupBody, ConsentUrl } from '@morvela/contract/integrations';
import { exactText } from '@morvela/contract/texts';
import { z } from 'zod';
import type { Member } from '../../http/member.ts';
import { ownAddress } from '../../http/origins.ts';
import { badRequest } from '../../http/refusals.ts';
import { onceForRepeats } from '../../http/repeats.ts';
import { settings } from '../../settings.ts';
import { sharedState } from '../../shared/sharedState.ts';
import { askWhatsApp, cloudId, WhatsAppFailure } from './cloudInterface.ts';
import { keepNumber } from './keepNumber.ts';

const LONGEST_MS = 60 * 60_000;
const PATH = '/api/integrations/whatsapp/signup';

const startedKey = (state: string) => `whatsapp-signup:${state}`;
const finishedKey = ({ firmId, userId }: Starter, wabaId: string) =>
  `whatsapp-signed-up:${firmId}:${userId}:${wabaId}`;

type Starter = { firmId: string; userId: string };

/** The page on which a person signs up, for them and for one time. */
export const startSignUp = async ({ firmId, userId }: Member): Promise<ConsentUrl> => {
  refuseWithoutSettings();
  const state = randomBytes(32).toString('base64url');
  await sharedState.keep(startedKey(state), JSON.stringify({ firmId, userId }), LONGEST_MS);
  const address = ownAddress() + PATH;
  return { url: `${address}?state=${state}`, redirectUri: `${address}/done` };
};

const refuseWithoutSettings = () => {
  const { appId, appSecret, signUpConfig, verifyToken } = settings.whatsApp;
  const wanted = {
    MORVELA_WHATSAPP_APP_ID: appId,
    MORVELA_WHATSAPP_APP_SECRET: appSecret,
    MORVELA_WHATSAPP_SIGNUP_CONFIG: signUpConfig,
    MORVELA_WHATSAPP_VERIFY_TOKEN: verifyToken,
    // Facebook opens its sign-up, and sends messages, over safe connections alone.
    'MORVELA_ADDRESS (with https)': ownAddress().startsWith('https:'),
  };
  const missing = Object.entries(wanted).flatMap(([name, value]) => (value ? [] : [name]));
  if (missing.length > 0)
    throw badRequest(
      `WhatsApp numbers cannot be connected yet. Whoever runs this Morvela server has to set: ${missing.join(', ')}.`,
    );
};

export const isSignUpOpen = async (state: string) => {
  const starter = await sharedState.take(startedKey(state));
  if (starter) await sharedState.keep(startedKey(state), starter, LONGEST_MS);
  return starter !== null;
};

export const signUpResult = z.object({
  state: exactText(100),
  waba_id: cloudId.optional(),
  phone_number_id: cloudId.optional(),
  code: exactText(5000).optional(),
  error: exactText(100).optional(),
});

/**
 * Takes what the page has found out, and answers the address that ends it. From then on the person may connect this
 * account: an id that comes from anywhere else could be a stranger's.
 */
export const finishSignUp = async ({
  state,
  waba_id: wabaId,
  phone_number_id: phoneNumberId = '',
  code,
  error,
}: z.infer<typeof signUpResult>) => {
  const started = await sharedState.take(startedKey(state));
  if (!started) return end({ error: 'expired' });
  if (error || !wabaId) return end({ error: error ?? 'failed' });
  await sharedState.keep(finishedKey(JSON.parse(started) as Starter, wabaId), phoneNumberId, LONGEST_MS);
  return end({ waba_id: wabaId, ...(code && { code }) });
};

const end = (result: Record<string, string>) =>
  `${ownAddress()}${PATH}/done?${new URLSearchParams(result).toString()}`;

const token = z.object({ access_token: exactText(5000) });
const numbers = z.object({
  data: z
    .array(
      z.object({ id: cloudId, display_phone_number: exactText(50), is_on_biz_app: z.boolean().optional() }),
    )
    .max(1000),
});

export const completeSignUp = onceForRepeats(
  'connect-whatsapp',
  async (member: Member, { wabaId, code }: CompleteWhatsAppSignupBody) => {
    const reported = await sharedState.take(finishedKey(member, wabaId));
    if (reported === null) throw badRequest('This sign-up has expired. Please start it again.');
    if (!code) throw badRequest('Facebook did not confirm the sign-up. Please try again.');
    try {
      const businessToken = await exchange(code);
      const asBusiness = { token: businessToken };
      const { data: found } = await askWhatsApp(
        `${wabaId}/phone_numbers?fields=id,display_phone_number,is_on_biz_app`,
        numbers,
        asBusiness,
      );
      const number =
        found.find(({ id }) => id === reported) ?? found.find(one => one.is_on_biz_app) ?? found[0];
      if (!number) throw badRequest('This WhatsApp account has no phone number yet.');
      await askWhatsApp(`${wabaId}/subscribed_apps`, z.unknown(), { ...asBusiness, method: 'POST' });
      const label = spaced(number.display_phone_number);
      await keepNumber(member, { wabaId, phoneNumberId: number.id, label, token: businessToken });
      return { label };
    } catch (error) {
      if (!(error instanceof WhatsAppFailure)) throw error;
      console.error('A WhatsApp number could not be connected:', error.message);
      throw badRequest(
        'WhatsApp did not let Morvela connect this number. Please try again in a few minutes.',
      );
    }
  },
);

const exchange = async (code: string) => {
  const { appId, appSecret } = settings.whatsApp;
  const query = new URLSearchParams({ client_id: appId ?? '', client_secret: appSecret ?? '', code });
  return (await askWhatsApp(`oauth/access_token?${query.toString()}`, token)).access_token;
};

/** Numbers come with or without gaps and plus: "+91 98200 11200". */
const spaced = (number: string) => {
  const digits = number.replaceAll(/\D/g, '');
  return digits.replace(/^91(\d{5})(\d{5})$/, '+91 $1 $2').replace(/^(?=\d)/, '+');
};
