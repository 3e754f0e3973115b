import { byId } from '@morvela/contract/query';
import {
  choicesQuery,
  inviteUserBody,
  updateUserBody,
  userListQuery,
  userPermissionsBody,
} from '@morvela/contract/users';
import type { App } from '../http/app.ts';
import { onceForRepeats } from '../http/repeats.ts';
import { deactivateUser, reactivateUser, updateUser, updateUserPermissions } from './administration.ts';
import { listExpertise, listRoles } from './choices.ts';
import { inviteUser, regenerateUserPassword } from './invitation.ts';
import { listUsers } from './userList.ts';

/** Whom somebody may look after, the rules decide. */
export const userRoutes = (app: App) => {
  // For everybody, since one's own profile is always open. What else is in the list depends on the person.
  app.get(
    '/users',
    { config: { right: 'member' }, schema: { querystring: userListQuery } },
    ({ member, query }) => listUsers(member, query),
  );
  app.get(
    '/roles',
    { config: { right: ['users:view', 'settings:roles:manage'] }, schema: { querystring: choicesQuery } },
    ({ member, query }) => listRoles(member, query),
  );
  app.get(
    '/expertise',
    { config: { right: 'member', isForSetup: true }, schema: { querystring: choicesQuery } },
    async ({ query }) => listExpertise(query),
  );

  const managing = { right: 'settings:roles:manage', screen: 'users:view' } as const;
  const removing = { right: 'users:remove', screen: 'users:view' } as const;
  const inviteUserOnce = onceForRepeats('invite-user', inviteUser);
  app.post(
    '/users/invite',
    { config: managing, schema: { body: inviteUserBody } },
    async ({ member, body }) => ({ data: await inviteUserOnce(member, body) }),
  );
  app.put(
    '/users/:id',
    { config: managing, schema: { params: byId, body: updateUserBody } },
    async ({ member, params, body }) => {
      await updateUser(member, params.id, body);
      return { data: null };
    },
  );
  app.put(
    '/users/:id/permissions',
    {
      config: { right: 'users:permissions:manage', screen: 'users:view' },
      schema: { params: byId, body: userPermissionsBody },
    },
    async ({ member, params, body }) => {
      await updateUserPermissions(member, params.id, body);
      return { data: null };
    },
  );
  app.delete('/users/:id', { config: removing, schema: { params: byId } }, async ({ member, params }) => {
    await deactivateUser(member, params.id);
    return { data: null };
  });
  app.post(
    '/users/:id/reactivate',
    { config: removing, schema: { params: byId } },
    async ({ member, params }) => {
      await reactivateUser(member, params.id);
      return { data: null };
    },
  );
  app.post(
    '/users/:id/regenerate-password',
    { config: { right: 'users:password:reset', screen: 'users:view' }, schema: { params: byId } },
    async ({ member, params }) => ({ data: await regenerateUserPassword(member, params.id) }),
  );
};
