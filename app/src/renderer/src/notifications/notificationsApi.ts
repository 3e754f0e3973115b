import type { ApiEnvelope } from '@morvela/contract/envelope';
import type {
  NotificationListMeta,
  NotificationPreferences,
  NotificationPreferencesBody,
  NotificationRecord,
  UnreadStatus,
} from '@morvela/contract/notifications';
import { baseApi, dataOf, path } from '../requests/baseApi.ts';

/** `createdAfter` itself is left out. */
type NotificationsAsked = { limit?: number; unreadOnly?: true; createdAfter?: string };
export type NotificationPage = NotificationListMeta & { items: NotificationRecord[] };

export const notificationsApi = baseApi.injectEndpoints({
  endpoints: build => ({
    getNotifications: build.query<NotificationPage, NotificationsAsked | void>({
      query: asked => ({ url: '/notifications', params: { ...asked } }),
      transformResponse: ({
        data,
        meta,
      }: ApiEnvelope<NotificationRecord[] | undefined, NotificationListMeta>) => ({
        items: data ?? [],
        total: meta?.total ?? 0,
        unread: meta?.unread ?? 0,
      }),
      providesTags: ['Notification', 'NotificationList'],
    }),
    getUnreadNotificationCount: build.query<UnreadStatus, void>({
      query: () => '/notifications/unread-count',
      transformResponse: ({ data }: ApiEnvelope<Partial<UnreadStatus> | undefined>) => ({
        unread: data?.unread ?? 0,
        latestAt: data?.latestAt ?? null,
      }),
      providesTags: ['Notification'],
    }),
    getUnreadCountByCategory: build.query<number, string>({
      query: category => ({ url: '/notifications/unread-count', params: { category } }),
      transformResponse: ({ data }: ApiEnvelope<Partial<UnreadStatus> | undefined>) => data?.unread ?? 0,
      providesTags: (_count, _error, category) => [{ type: 'Notification', id: category }],
    }),
    markNotificationRead: build.mutation<unknown, string>({
      query: id => ({ url: path`/notifications/${id}/read`, method: 'POST' }),
      invalidatesTags: ['Notification'],
    }),
    markAllNotificationsRead: build.mutation<unknown, void>({
      query: () => ({ url: '/notifications/read-all', method: 'POST' }),
      invalidatesTags: ['Notification'],
    }),
    getNotificationPreferences: build.query<NotificationPreferences, void>({
      query: () => '/notifications/preferences',
      transformResponse: dataOf<NotificationPreferences>,
      providesTags: ['NotificationPreferences'],
    }),
    /** `changePreferences` sends these one after the other. */
    updateNotificationPreferences: build.mutation<NotificationPreferences, NotificationPreferencesBody>({
      query: body => ({ url: '/notifications/preferences', method: 'PUT', body }),
      transformResponse: dataOf<NotificationPreferences>,
    }),
  }),
});

export const {
  useGetNotificationsQuery,
  useGetUnreadNotificationCountQuery,
  useGetUnreadCountByCategoryQuery,
  useGetNotificationPreferencesQuery,
  useMarkNotificationReadMutation,
  useMarkAllNotificationsReadMutation,
} = notificationsApi;
