import { createHmac, timingSafeEqual } from 'node:crypto';
import { completeWhatsAppSignupBody } from '@morvela/contract/integrations';
import { exactText } from '@morvela/contract/texts';
import { z } from 'zod';
import type { App } from '../../http/app.ts';
import { forbidden } from '../../http/refusals.ts';
import { registerJobs } from '../../jobs/jobs.ts';
import { settings } from '../../settings.ts';
import { askForHistory } from './askForHistory.ts';
import { leaveAccount } from './leaveAccount.ts';
import { receiveEvents } from './receiveEvents.ts';
import { completeSignUp, finishSignUp, isSignUpOpen, signUpResult, startSignUp } from './signUp.ts';
import { expiredPage, SIGN_UP_HEADERS, signUpPage } from './signUpPage.ts';
import { fetchWhatsAppFile } from './whatsAppFiles.ts';

const PATH = '/integrations/whatsapp';
const WEBHOOK_LIMIT = 8 * 1024 * 1024;

export const whatsAppRoutes = async (app: App) => {
  const config = { right: 'settings:update', screen: 'settings:view' } as const;
  app.get(`${PATH}/connect-url`, { config }, async ({ member }) => ({ data: await startSignUp(member) }));
  app.post(
    `${PATH}/embedded-signup/complete`,
    { config, schema: { body: completeWhatsAppSignupBody } },
    async ({ member, body }) => ({ data: await completeSignUp(member, body) }),
  );

  const isOpen = { right: 'public' } as const;
  app.get(
    `${PATH}/signup`,
    { config: isOpen, schema: { querystring: z.object({ state: exactText(100).default('') }) } },
    async ({ query: { state } }, reply) =>
      reply.headers(SIGN_UP_HEADERS).send((await isSignUpOpen(state)) ? signUpPage(state) : expiredPage()),
  );
  app.get(
    `${PATH}/signup/finish`,
    { config: isOpen, schema: { querystring: signUpResult } },
    async ({ query }, reply) =>
      reply.headers({ 'cache-control': 'no-store' }).redirect(await finishSignUp(query)),
  );

  await app.register(async (webhook: App) => {
    // The signature is over the bytes as they came.
    webhook.removeAllContentTypeParsers();
    webhook.addContentTypeParser(
      'application/json',
      { parseAs: 'buffer' },
      async (_request: unknown, body: string | Buffer) => body,
    );
    webhook.get(
      `${PATH}/webhook`,
      { config: isOpen, schema: { querystring: verification } },
      async ({ query }, reply) => {
        if (
          query['hub.mode'] !== 'subscribe' ||
          !isSame(query['hub.verify_token'], settings.whatsApp.verifyToken)
        )
          throw forbidden('This is not the agreed token.');
        return reply.type('text/plain').send(query['hub.challenge']);
      },
    );
    webhook.post(
      `${PATH}/webhook`,
      { config: isOpen, bodyLimit: WEBHOOK_LIMIT },
      async ({ headers, body }) => {
        const { appSecret } = settings.whatsApp;
        const bytes = Buffer.isBuffer(body) ? body : Buffer.alloc(0);
        const signature =
          appSecret && `sha256=${createHmac('sha256', appSecret).update(bytes).digest('hex')}`;
        if (!isSame(String(headers['x-hub-signature-256']), signature))
          throw forbidden('This does not come from WhatsApp.');
        await receiveEvents(JSON.parse(bytes.toString()));
        return { data: null };
      },
    );
  });

  registerJobs(askForHistory, fetchWhatsAppFile, leaveAccount);
};

const verification = z.object({
  'hub.mode': exactText(100).default(''),
  'hub.verify_token': exactText(1000).default(''),
  'hub.challenge': exactText(1000).default(''),
});

/** Takes as long for a good guess as for a bad one. Nothing is the same as a secret that is not set. */
const isSame = (told: string, secret: string | null) => {
  if (!secret) return false;
  const [one, other] = [told, secret].map(text => createHmac('sha256', 'compare').update(text).digest());
  return timingSafeEqual(one!, other!);
};
