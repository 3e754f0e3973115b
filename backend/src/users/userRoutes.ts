import { userListQuery } from '@morvela/contract/users';
import type { App } from '../http/app.ts';
import { listUsers } from './userList.ts';

export const userRoutes = (app: App) => {
  // For everybody, since one's own profile is always open. What else is in the list depends on the person.
  app.get(
    '/users',
    { config: { right: 'member' }, schema: { querystring: userListQuery } },
    ({ member, query }) => listUsers(member, query),
  );
};
