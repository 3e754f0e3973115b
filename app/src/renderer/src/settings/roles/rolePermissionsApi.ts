import type { RolePermissionMatrix, RolePermissionsBody } from '@morvela/contract/rolePermissions';
import { baseApi, dataOf, path } from '../../requests/baseApi.ts';

const CHANGED = ['RolePermissions', 'User', 'FirmProfileCompletion'] as const;

export const rolePermissionsApi = baseApi.injectEndpoints({
  endpoints: build => ({
    getRolePermissionMatrix: build.query<RolePermissionMatrix, void>({
      query: () => '/roles/permissions',
      transformResponse: dataOf<RolePermissionMatrix>,
      providesTags: ['RolePermissions'],
    }),
    updateRolePermissions: build.mutation<unknown, RolePermissionsBody & { roleId: string }>({
      query: ({ roleId, ...body }) => ({ url: path`/roles/${roleId}/permissions`, method: 'PUT', body }),
      // Until the matrix has come anew, it shows what was saved.
      onQueryStarted: async ({ roleId, ...saved }, { dispatch, queryFulfilled }) => {
        if (
          await queryFulfilled.then(
            () => false,
            () => true,
          )
        )
          return;
        dispatch(
          rolePermissionsApi.util.updateQueryData('getRolePermissionMatrix', undefined, ({ roles }) => {
            const role = roles.find(one => one.roleId === roleId);
            if (role) Object.assign(role, saved);
          }),
        );
      },
      invalidatesTags: CHANGED,
    }),
    resetRolePermissions: build.mutation<unknown, string>({
      query: roleId => ({ url: path`/roles/${roleId}/permissions`, method: 'DELETE' }),
      invalidatesTags: CHANGED,
    }),
  }),
});

export const {
  useGetRolePermissionMatrixQuery,
  useUpdateRolePermissionsMutation,
  useResetRolePermissionsMutation,
} = rolePermissionsApi;
