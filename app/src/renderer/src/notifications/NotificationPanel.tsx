import type { NotificationRecord } from '@morvela/contract/notifications';
import { Button } from '@morvela/ui';
import { useState } from 'react';
import { useLeavingNavigate } from '../forms/leaving.ts';
import { commonTexts } from '../locales/enCommon.ts';
import { DesktopAlertsHelp } from './alerts/DesktopAlertsHelp.tsx';
import { resolveNotificationRoute } from './notificationRoute.ts';
import { NotificationList } from './NotificationList.tsx';
import {
  useGetNotificationsQuery,
  useMarkAllNotificationsReadMutation,
  useMarkNotificationReadMutation,
} from './notificationsApi.ts';

const PAGE_SIZE = 15;
const MAX_LOADED = 100;

/** The panel is drawn at the end of the page, far from the bell in the order of the keyboard. */
const takeFocus = (panel: HTMLElement | null) => panel?.focus();

type Props = {
  unread: number;
  /** The system shows alerts, if it is let. */
  canAlert: boolean;
  onClose: () => void;
};

/** Lives only while it is open, so every opening starts with the newest page. */
export const NotificationPanel = ({ unread, canAlert, onClose }: Props) => {
  const { t } = commonTexts;
  const navigate = useLeavingNavigate();
  const [pages, setPages] = useState(1);
  const limit = Math.min(PAGE_SIZE * pages, MAX_LOADED);
  const { data, isLoading, isFetching, isError, refetch } = useGetNotificationsQuery(
    { limit },
    { refetchOnMountOrArgChange: true },
  );
  const [markRead] = useMarkNotificationReadMutation();
  const [markAllRead, { isLoading: isMarking }] = useMarkAllNotificationsReadMutation();
  const items = data?.items ?? [];

  const open = (item: NotificationRecord) => {
    if (!item.readAt) void markRead(item.id);
    const route = resolveNotificationRoute(item.linkPath);
    if (!route) return;
    onClose();
    void navigate(route);
  };

  return (
    <dialog
      open
      aria-label={t('notifications.title')}
      tabIndex={-1}
      ref={takeFocus}
      className="static flex max-h-[420px] w-[340px] flex-col rounded-lg text-base text-neutral-900 outline-none"
    >
      <div className="flex items-center gap-2 border-b px-4 py-2.5">
        <h2 className="text-base font-semibold">{t('notifications.title')}</h2>
        {unread > 0 && (
          <span className="rounded-full bg-primary-50 px-2 text-xs font-semibold text-primary-700">
            {unread}
          </span>
        )}
        <Button
          variant="link"
          size="small"
          className="ml-auto px-0 text-sm enabled:text-primary-700"
          disabled={unread === 0 || isMarking}
          onClick={() => void markAllRead()}
        >
          {t('notifications.markAllRead')}
        </Button>
      </div>
      <div className="min-h-0 flex-1 overflow-y-auto">
        <NotificationList
          items={items}
          isLoading={isLoading}
          isError={isError}
          onRetry={() => void refetch()}
          onSelect={open}
        />
        {!isError && items.length < (data?.total ?? 0) && limit < MAX_LOADED && (
          <div className="p-2 text-center">
            <Button
              variant="link"
              size="small"
              className="enabled:text-primary-700"
              disabled={isFetching}
              onClick={() => setPages(pages + 1)}
            >
              {t(isFetching ? 'notifications.loading' : 'notifications.loadMore')}
            </Button>
          </div>
        )}
      </div>
      {canAlert && <DesktopAlertsHelp />}
    </dialog>
  );
};
