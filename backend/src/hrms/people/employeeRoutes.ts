import { changeEmploymentStatusBody, employeesQuery, updateEmployeeBody } from '@morvela/contract/employees';
import { z } from 'zod';
import type { App } from '../../http/app.ts';
import { changeEmploymentStatus } from './changeEmploymentStatus.ts';
import { listEmployees, updateEmployee } from './employees.ts';

const byUserId = z.object({ userId: z.uuid() });

export const employeeRoutes = (app: App) => {
  const managing = { right: 'hrms:employees:manage', screen: 'hrms:view' } as const;
  // Whoever sees nobody else finds their own record.
  app.get(
    '/hrms/employees',
    { config: { right: 'hrms:view' }, schema: { querystring: employeesQuery } },
    ({ member, query }) => listEmployees(member, query),
  );
  app.put(
    '/hrms/employees/:userId',
    { config: managing, schema: { params: byUserId, body: updateEmployeeBody } },
    async ({ member, params, body }) => ({ data: await updateEmployee(member, params.userId, body) }),
  );
  app.post(
    '/hrms/employees/:userId/status',
    { config: managing, schema: { params: byUserId, body: changeEmploymentStatusBody } },
    async ({ member, params, body }) => ({ data: await changeEmploymentStatus(member, params.userId, body) }),
  );
};
