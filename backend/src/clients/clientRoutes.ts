import { clientListQuery, createClientBody } from '@morvela/contract/clients';
import { byId } from '@morvela/contract/query';
import type { App } from '../http/app.ts';
import { onceForRepeats } from '../http/repeats.ts';
import { getClient, listClientGroups, listClients } from './clientRecords.ts';
import { createClient } from './createClient.ts';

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
};
