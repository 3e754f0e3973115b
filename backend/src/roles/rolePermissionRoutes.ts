import { byId } from '@morvela/contract/query';
import { rolePermissionsBody } from '@morvela/contract/rolePermissions';
import type { App } from '../http/app.ts';
import { getRolePermissionMatrix, resetRolePermissions, updateRolePermissions } from './rolePermissions.ts';

export const rolePermissionRoutes = (app: App) => {
  const config = { right: 'settings:roles:manage', screen: 'settings:view' } as const;
  app.get('/roles/permissions', { config }, async ({ member }) => ({
    data: await getRolePermissionMatrix(member),
  }));
  app.put(
    '/roles/:id/permissions',
    { config, schema: { params: byId, body: rolePermissionsBody } },
    async ({ member, params, body }) => {
      await updateRolePermissions(member, params.id, body);
      return { data: null };
    },
  );
  app.delete('/roles/:id/permissions', { config, schema: { params: byId } }, async ({ member, params }) => {
    await resetRolePermissions(member, params.id);
    return { data: null };
  });
};
