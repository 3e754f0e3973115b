import type { ApiEnvelope } from '@morvela/contract/envelope';
import type {
  AttendanceDashboard,
  AttendanceRecord,
  AttendanceToday,
  AttendanceTrendPoint,
  CheckInBody,
} from '@morvela/contract/hrms';
import { baseApi, dataOf } from '../requests/baseApi.ts';

/** What coming and going makes stale. */
const COME_AND_GO = ['HrmsAttendanceToday', 'HrmsAttendance', 'HrmsAttendanceDashboard'] as const;

const attendanceApi = baseApi.injectEndpoints({
  endpoints: build => ({
    /** The user's own day. */
    getAttendanceToday: build.query<AttendanceToday, void>({
      query: () => '/hrms/attendance/today',
      transformResponse: dataOf<AttendanceToday>,
      providesTags: ['HrmsAttendanceToday'],
    }),
    checkIn: build.mutation<AttendanceRecord, CheckInBody | void>({
      query: body => ({
        url: '/hrms/attendance/check-in',
        method: 'POST',
        body: { source: 'DESKTOP', ...body },
      }),
      transformResponse: dataOf<AttendanceRecord>,
      invalidatesTags: COME_AND_GO,
    }),
    checkOut: build.mutation<AttendanceRecord, void>({
      query: () => ({ url: '/hrms/attendance/check-out', method: 'POST', body: { source: 'DESKTOP' } }),
      transformResponse: dataOf<AttendanceRecord>,
      invalidatesTags: COME_AND_GO,
    }),
    /** The whole firm on one day: today, unless another is asked for. */
    getAttendanceDashboard: build.query<AttendanceDashboard, { date?: string } | void>({
      query: params => ({ url: '/hrms/attendance/dashboard', params: { ...params } }),
      transformResponse: dataOf<AttendanceDashboard>,
      providesTags: ['HrmsAttendanceDashboard'],
    }),
    getAttendanceTrend: build.query<AttendanceTrendPoint[], { from: string; to: string }>({
      query: params => ({ url: '/hrms/attendance/trend', params }),
      transformResponse: ({ data }: ApiEnvelope<AttendanceTrendPoint[] | undefined>) => data ?? [],
      providesTags: ['HrmsAttendanceDashboard'],
    }),
  }),
});

export const {
  useGetAttendanceTodayQuery,
  useCheckInMutation,
  useCheckOutMutation,
  useGetAttendanceDashboardQuery,
  useGetAttendanceTrendQuery,
} = attendanceApi;
