import { byId } from '@morvela/contract/query';
import { memberWorkQuery } from '@morvela/contract/users';
import type { App } from '../http/app.ts';
import { VIEW_RIGHTS } from '../tasks/taskRights.ts';
import { listMemberClients, listMemberTasks } from './memberWork.ts';

/** Everybody sees their own. */
export const memberWorkRoutes = (app: App) => {
  const schema = { params: byId, querystring: memberWorkQuery };
  app.get('/users/:id/tasks', { config: { right: VIEW_RIGHTS }, schema }, ({ member, params, query }) =>
    listMemberTasks(member, params.id, query),
  );
  app.get('/users/:id/clients', { config: { right: 'clients:view' }, schema }, ({ member, params, query }) =>
    listMemberClients(member, params.id, query),
  );
};
