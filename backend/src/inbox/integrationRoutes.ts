import {
  byOAuthProvider,
  byPasswordProvider,
  connectWithPasswordBody,
  consentUrlQuery,
} from '@morvela/contract/integrations';
import { byId } from '@morvela/contract/query';
import type { App } from '../http/app.ts';
import { disconnectAccount, listConnectedAccounts, refuseToConnect } from './connectedAccounts.ts';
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
    ({ params }) => refuseToConnect(params.provider),
  );
  app.post(
    '/integrations/:provider/connect-password',
    { config, schema: { params: byPasswordProvider, body: connectWithPasswordBody } },
    ({ params }) => refuseToConnect(params.provider),
  );
};
