import { withRetiredQuery } from '@morvela/contract/hrms';
import {
  cancelLeaveRequestBody,
  createLeaveRequestBody,
  createLeaveTypeBody,
  leaveRequestsQuery,
  reviewLeaveRequestBody,
  updateLeaveTypeBody,
} from '@morvela/contract/leave';
import { byId, daysQuery } from '@morvela/contract/query';
import type { FastifyRequest } from 'fastify';
import { registerFormRoutes, storeSentFile } from '../../assets/sentFiles.ts';
import type { App } from '../../http/app.ts';
import { approveLeaveCancellation, cancelLeaveRequest, reviewLeaveRequest } from './decideLeave.ts';
import { listLeaveBalances } from './leaveBalances.ts';
import { listLeaveCalendar } from './leaveCalendar.ts';
import { getLeavePolicy, publishLeavePolicy, removeLeavePolicy } from './leavePolicy.ts';
import { createLeaveRequest, listLeaveRequests } from './leaveRequests.ts';
import { createLeaveType, listLeaveTypes, updateLeaveType } from './leaveTypes.ts';

export const leaveRoutes = async (app: App) => {
  // Everybody has a workspace of their own; what else is in a list depends on the person.
  const seeing = { right: 'hrms:view' } as const;
  const asking = { right: 'hrms:leave:request', screen: 'hrms:view' } as const;
  const deciding = { right: 'hrms:leave:approve', screen: 'hrms:view' } as const;
  const configuring = { right: 'hrms:config:leavetypes', screen: 'hrms:view' } as const;

  app.get(
    '/hrms/config/leave-types',
    { config: seeing, schema: { querystring: withRetiredQuery } },
    async ({ member, query }) => ({ data: await listLeaveTypes(member, query.includeInactive) }),
  );
  app.post(
    '/hrms/config/leave-types',
    { config: configuring, schema: { body: createLeaveTypeBody } },
    async ({ member, body }) => ({ data: await createLeaveType(member, body) }),
  );
  app.put(
    '/hrms/config/leave-types/:id',
    { config: configuring, schema: { params: byId, body: updateLeaveTypeBody } },
    async ({ member, params, body }) => ({ data: await updateLeaveType(member, params.id, body) }),
  );

  app.get('/hrms/config/leave-policy', { config: seeing }, async ({ member }) => ({
    data: await getLeavePolicy(member),
  }));
  await registerFormRoutes(app, forms => {
    forms.post('/hrms/config/leave-policy', { config: configuring }, request => answerSentPolicy(request));
  });
  app.delete('/hrms/config/leave-policy', { config: configuring }, async ({ member }) => ({
    data: await removeLeavePolicy(member),
  }));

  app.get('/hrms/leave/balances', { config: seeing }, async ({ member }) => ({
    data: await listLeaveBalances(member),
  }));
  app.get(
    '/hrms/leave/requests',
    { config: seeing, schema: { querystring: leaveRequestsQuery } },
    ({ member, query }) => listLeaveRequests(member, query),
  );
  app.post(
    '/hrms/leave/requests',
    { config: asking, schema: { body: createLeaveRequestBody } },
    async ({ member, body }) => ({ data: await createLeaveRequest(member, body) }),
  );
  app.put(
    '/hrms/leave/requests/:id/review',
    { config: deciding, schema: { params: byId, body: reviewLeaveRequestBody } },
    async ({ member, params, body }) => ({ data: await reviewLeaveRequest(member, params.id, body) }),
  );
  app.put(
    '/hrms/leave/requests/:id/cancel',
    { config: seeing, schema: { params: byId, body: cancelLeaveRequestBody } },
    async ({ member, params, body }) => ({ data: await cancelLeaveRequest(member, params.id, body.reason) }),
  );
  app.put(
    '/hrms/leave/requests/:id/cancellation/approve',
    { config: deciding, schema: { params: byId } },
    async ({ member, params }) => ({ data: await approveLeaveCancellation(member, params.id) }),
  );
  app.get(
    '/hrms/leave/calendar',
    { config: seeing, schema: { querystring: daysQuery } },
    async ({ member, query }) => ({ data: await listLeaveCalendar(member, query) }),
  );
};

const answerSentPolicy = async (request: FastifyRequest) => ({
  data: await publishLeavePolicy(request.member, await storeSentFile(request)),
});
