import {
  byOAuthProvider,
  byPasswordProvider,
  completeOAuthBody,
  connectWithPasswordBody,
  consentUrlQuery,
} from '@morvela/contract/integrations';
import { byId } from '@morvela/contract/query';
import type { App } from '../http/app.ts';
import { disconnectAccount, listConnectedAccounts } from './connectedAccounts.ts';
import { completeConsent, connectWithPassword, startConsent } from './mailbox/connectMailbox.ts';
import { startFollowing, stopFollowing } from './mailbox/followMailboxes.ts';
import { closeLines } from './mailbox/readMail.ts';
import { CHANNEL_RIGHTS } from './unreadInbox.ts';

export const integrationRoutes = (app: App) => {
  app.get(
    '/integrations',
    { config: { right: ['settings:view', ...Object.values(CHANNEL_RIGHTS)] } },
    async ({ member }) => ({ data: await listConnectedAccounts(member) }),
  );

  const config = { right: 'settings:update', screen: 'settings:view' } as const;
  app.delete('/integrations/:id', { config, schema: { params: byId } }, async ({ member, params }) => {
    await disconnectAccount(member, params.id);
    return { data: null };
  });

  app.get(
    '/integrations/:provider/oauth-url',
    { config, schema: { params: byOAuthProvider, querystring: consentUrlQuery } },
    async ({ member, params, query }) => ({
      data: await startConsent(member, params.provider, query.redirect_uri),
    }),
  );
  app.post(
    '/integrations/:provider/oauth-callback',
    { config, schema: { params: byOAuthProvider, body: completeOAuthBody } },
    async ({ member, params, body }) => ({
      data: await completeConsent(member, params.provider, body.callbackUrl),
    }),
  );
  app.post(
    '/integrations/:provider/connect-password',
    { config, schema: { params: byPasswordProvider, body: connectWithPasswordBody } },
    async ({ member, body }) => ({ data: await connectWithPassword(member, body) }),
  );

  app.addHook('onListen', async () => startFollowing());
  app.addHook('onClose', async () => {
    closeLines();
    await stopFollowing();
  });
};
