import { clientListQuery, clientNoticesQuery, createClientBody } from '@morvela/contract/clients';
import { byId } from '@morvela/contract/query';
import type { App } from '../http/app.ts';
import { onceForRepeats } from '../http/repeats.ts';
import { listNotices } from './clientNotices.ts';
import { getClient, listClientGroups, listClients } from './clientRecords.ts';
import { createClient } from './createClient.ts';
import { listPortalLogins } from './portalLogins.ts';

/** Which clients somebody sees, the rules decide: those of their own, or all. */
export const clientRoutes = (app: App) => {
  const seeing = { right: 'clients:view' };
  const createClientOnce = onceForRepeats(createClient);
  app.get('/clients', { config: seeing, schema: { querystring: clientListQuery } }, ({ member, query }) =>
    listClients(member, query),
  );
  app.post(
    '/clients',
    { config: { right: 'clients:create' }, schema: { body: createClientBody } },
    async ({ member, body }) => ({ data: await createClientOnce(member, body) }),
  );
  app.get('/clients/groups', { config: seeing }, async ({ member }) => ({
    data: await listClientGroups(member),
  }));
  app.get('/clients/:id', { config: seeing, schema: { params: byId } }, async ({ member, params }) => ({
    data: await getClient(member, params.id),
  }));
  app.get(
    '/clients/:id/credentials',
    { config: { right: 'clients:credentials:view' }, schema: { params: byId } },
    async ({ member, params }) => ({ data: await listPortalLogins(member, params.id) }),
  );
  app.get(
    '/clients/:id/notices',
    { config: seeing, schema: { params: byId, querystring: clientNoticesQuery } },
    ({ member, params, query }) => listNotices(member, params.id, query),
  );
};
