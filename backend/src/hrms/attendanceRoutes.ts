import { attendanceDashboardQuery, checkInBody } from '@morvela/contract/attendance';
import { daysQuery } from '@morvela/contract/query';
import type { App } from '../http/app.ts';
import { getAttendanceDashboard } from './attendanceDashboard.ts';
import { getAttendanceToday } from './attendanceToday.ts';
import { getAttendanceTrend } from './attendanceTrend.ts';
import { checkIn, checkOut, endBreak, startBreak } from './markAttendance.ts';
import { FIGURE_RIGHTS } from './workforce.ts';

export const attendanceRoutes = (app: App) => {
  const seeing = { right: ['hrms:attendance:view.own', 'hrms:attendance:mark'] } as const;
  const marking = { right: 'hrms:attendance:mark' } as const;
  const counting = { right: FIGURE_RIGHTS } as const;
  app.get('/hrms/attendance/today', { config: seeing }, async ({ member }) => ({
    data: await getAttendanceToday(member),
  }));
  app.post(
    '/hrms/attendance/check-in',
    { config: marking, schema: { body: checkInBody } },
    async ({ member, body }) => ({ data: await checkIn(member, body) }),
  );
  app.post('/hrms/attendance/check-out', { config: marking }, async ({ member }) => ({
    data: await checkOut(member),
  }));
  app.post('/hrms/attendance/breaks/start', { config: marking }, async ({ member }) => ({
    data: await startBreak(member),
  }));
  app.post('/hrms/attendance/breaks/end', { config: marking }, async ({ member }) => ({
    data: await endBreak(member),
  }));

  app.get(
    '/hrms/attendance/dashboard',
    { config: counting, schema: { querystring: attendanceDashboardQuery } },
    async ({ member, query }) => ({ data: await getAttendanceDashboard(member, query.date) }),
  );
  app.get(
    '/hrms/attendance/trend',
    { config: counting, schema: { querystring: daysQuery } },
    async ({ member, query }) => ({ data: await getAttendanceTrend(member, query) }),
  );
};
