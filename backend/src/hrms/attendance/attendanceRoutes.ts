import {
  activityWindowBody,
  attendanceCalendarQuery,
  attendanceDashboardQuery,
  attendanceQuery,
  checkInBody,
  CORRECTION_REASONS,
  correctionsQuery,
  createCorrectionBody,
  recordAttendanceBody,
  reviewCorrectionBody,
} from '@morvela/contract/attendance';
import { byId, daysQuery } from '@morvela/contract/query';
import type { App } from '../../http/app.ts';
import { defineTimedWork, registerJobs } from '../../jobs/jobs.ts';
import { FIGURE_RIGHTS } from '../workforce.ts';
import { getAttendanceDashboard } from './attendanceDashboard.ts';
import { getAttendanceCalendar, listAttendance } from './attendanceRecords.ts';
import { getAttendanceToday } from './attendanceToday.ts';
import { getAttendanceTrend } from './attendanceTrend.ts';
import { createCorrection, listCorrections, reviewCorrection } from './corrections.ts';
import { markAbsences } from './markAbsences.ts';
import { checkIn, checkOut, endBreak, startBreak } from './markAttendance.ts';
import { recordActivity } from './recordActivity.ts';
import { recordAttendance } from './recordAttendance.ts';

export const attendanceRoutes = (app: App) => {
  const seeing = { right: ['hrms:attendance:view.own', 'hrms:attendance:mark'] } as const;
  const marking = { right: 'hrms:attendance:mark' } as const;
  const counting = { right: FIGURE_RIGHTS } as const;
  // Everybody has a workspace of their own; what else is in a list depends on the person.
  const reading = { right: 'hrms:view' } as const;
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
  app.post(
    '/hrms/attendance/activity',
    { config: marking, schema: { body: activityWindowBody } },
    async ({ member, body }) => ({ data: await recordActivity(member, body) }),
  );

  app.get(
    '/hrms/attendance/calendar',
    { config: reading, schema: { querystring: attendanceCalendarQuery } },
    async ({ member, query }) => ({ data: await getAttendanceCalendar(member, query.month) }),
  );
  app.get(
    '/hrms/attendance',
    { config: reading, schema: { querystring: attendanceQuery } },
    ({ member, query }) => listAttendance(member, query),
  );
  app.put(
    '/hrms/attendance/record',
    {
      config: { right: ['hrms:attendance:edit', 'hrms:attendance:manage.own'], screen: 'hrms:view' },
      schema: { body: recordAttendanceBody },
    },
    async ({ member, body }) => ({ data: await recordAttendance(member, body) }),
  );

  app.get('/hrms/attendance/correction-reasons', { config: reading }, async () => ({
    data: CORRECTION_REASONS,
  }));
  app.get(
    '/hrms/attendance/corrections',
    { config: reading, schema: { querystring: correctionsQuery } },
    ({ member, query }) => listCorrections(member, query),
  );
  app.post(
    '/hrms/attendance/corrections',
    {
      config: { right: 'hrms:attendance:correction.request', screen: 'hrms:view' },
      schema: { body: createCorrectionBody },
    },
    async ({ member, body }) => ({ data: await createCorrection(member, body) }),
  );
  app.post(
    '/hrms/attendance/corrections/:id/review',
    {
      config: {
        right: ['hrms:attendance:correction.approve', 'hrms:attendance:approve.own'],
        screen: 'hrms:view',
      },
      schema: { params: byId, body: reviewCorrectionBody },
    },
    async ({ member, params, body }) => ({ data: await reviewCorrection(member, params.id, body) }),
  );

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

  registerJobs(defineTimedWork('mark-absences', '10 * * * *', markAbsences));
};
