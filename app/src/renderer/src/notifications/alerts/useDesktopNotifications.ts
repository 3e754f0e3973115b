import type { NotificationRecord, UnreadStatus } from '@morvela/contract/notifications';
import { useEffect, useEffectEvent, useRef } from 'react';
import { useLeavingNavigate } from '../../forms/leaving.ts';
import { commonTexts } from '../../locales/enCommon.ts';
import { useAppDispatch, useAppSelector } from '../../store/storeHooks.ts';
import { isMutedOnDesktop } from '../alertHold.ts';
import { getInAppAlertPrefs } from '../inAppAlertPrefs.ts';
import { noteMissedAlertShown, threadFromLink, wasMissedAlertShown } from '../missedAlerts.ts';
import { onIncomingNotifications } from '../notificationFrames.ts';
import { resolveNotificationRoute } from '../notificationRoute.ts';
import { notificationsApi, useMarkNotificationReadMutation } from '../notificationsApi.ts';
import { isOnScreen } from '../shownPath.ts';
import { playAlertChime } from './alertChime.ts';
import { dismissInAppAlert, showInAppAlerts } from './inAppChip.ts';
import { isLater, watermarkOf } from './watermark.ts';

const MAX_INDIVIDUAL_ALERTS = 3;
const ALERT_FETCH_LIMIT = 10;
const MAX_TRACKED_LINKS = 50;
/** Alerts that stand for no notification. */
const LOCAL = 'local:';

const { getNotifications, getNotificationPreferences } = notificationsApi.endpoints;

const isMissedCall = ({ type }: NotificationRecord) => type === 'HUDDLE_MISSED';

/**
 * Tells of new notifications: beside the bell while the window is in use, and by the system otherwise. Only the desktop
 * application does.
 */
export const useDesktopNotifications = (status: UnreadStatus | undefined, checkedAt: number | undefined) => {
  const { t } = commonTexts;
  const dispatch = useAppDispatch();
  const navigate = useLeavingNavigate();
  const [markRead] = useMarkNotificationReadMutation();
  const scope = useAppSelector(
    ({ auth: { user } }) => user?.activeFirmId && `${user.activeFirmId}:${user.id}`,
  );
  const links = useRef(new Map<string, string | null>());
  const isAsking = useRef(false);

  const open = (id: string) => {
    if (id.startsWith(LOCAL)) return;
    void markRead(id);
    const route = resolveNotificationRoute(links.current.get(id) ?? null);
    if (route) void navigate(route);
  };
  const openClicked = useEffectEvent(open);

  const remember = ({ id, linkPath }: NotificationRecord) => {
    links.current.set(id, linkPath);
    const [oldest] = links.current.keys();
    if (links.current.size > MAX_TRACKED_LINKS) links.current.delete(oldest!);
  };

  /** Newest first. `total` counts those too that are not among them. */
  const show = async (items: NotificationRecord[], total: number) => {
    const [newest] = items;
    if (!newest || !scope) return;
    // Whatever becomes of them, they are not told again.
    watermarkOf(scope).moveTo(newest.createdAt);
    const { data: preferences } = await dispatch(
      getNotificationPreferences.initiate(undefined, { subscribe: false }),
    );
    const isInUse = document.hasFocus();
    const inApp = getInAppAlertPrefs();
    if (isInUse && !inApp.enabled) return;
    const now = new Date();
    const wanted = items.filter(
      item =>
        !item.readAt &&
        !isMutedOnDesktop(preferences, item, now) &&
        !(isMissedCall(item) && wasMissedAlertShown(threadFromLink(item.linkPath))) &&
        !(isInUse && isOnScreen(resolveNotificationRoute(item.linkPath))),
    );
    const alerts = wanted.slice(0, MAX_INDIVIDUAL_ALERTS);
    if (alerts.length === 0) return;
    const left = Math.max(total - (items.length - wanted.length), wanted.length);
    const summaryCount = left - alerts.length;
    for (const alert of alerts) {
      remember(alert);
      if (isMissedCall(alert)) noteMissedAlertShown(threadFromLink(alert.linkPath) ?? '');
    }
    if (isInUse) {
      showInAppAlerts({ alerts, summaryCount, onOpen: open });
      if (inApp.sound) playAlertChime();
      return;
    }
    const tell = window.api?.notifications?.show;
    for (const { id, title, body } of alerts) void tell?.({ id, title, ...(body && { body }) });
    if (summaryCount > 0)
      void tell?.({
        id: `${LOCAL}summary`,
        title: t('notifications.title'),
        body: t('notifications.moreNew', { count: summaryCount }),
      });
  };

  const takeIncoming = useEffectEvent((items: NotificationRecord[]) => {
    const told = scope && watermarkOf(scope).read();
    if (!told) return;
    const fresh = items
      .filter(({ createdAt }) => isLater(createdAt, told))
      .toSorted((one, other) => (isLater(one.createdAt, other.createdAt) ? -1 : 1));
    void show(fresh, fresh.length);
  });

  /** For what came while no socket was open. */
  const check = useEffectEvent(async (latestAt: string | null) => {
    if (!scope || isAsking.current) return;
    const watermark = watermarkOf(scope);
    const told = watermark.read();
    if (!told) {
      // What was there before this computer knew the person is no news.
      watermark.moveTo(latestAt);
      return;
    }
    if (!isLater(latestAt, told)) return;
    isAsking.current = true;
    const { data } = await dispatch(
      getNotifications.initiate(
        { unreadOnly: true, createdAfter: told, limit: ALERT_FETCH_LIMIT },
        { subscribe: false, forceRefetch: true },
      ),
    );
    isAsking.current = false;
    if (!data) return;
    // The socket may have brought some of them meanwhile.
    const reached = watermark.read() ?? told;
    const fresh = data.items.filter(({ createdAt }) => isLater(createdAt, reached));
    void show(fresh, data.total - (data.items.length - fresh.length));
  });

  const isDesktop = window.api?.notifications !== undefined;
  useEffect(() => {
    if (!isDesktop || !scope) return undefined;
    const stops = [
      onIncomingNotifications(takeIncoming),
      window.api?.notifications?.onClicked?.(openClicked),
    ];
    return () => {
      for (const stop of stops) stop?.();
      // The next person at this window must not read it.
      dismissInAppAlert();
    };
  }, [isDesktop, scope]);
  const latestAt = status && status.latestAt;
  useEffect(() => {
    if (isDesktop && checkedAt !== undefined && latestAt !== undefined) void check(latestAt);
  }, [isDesktop, latestAt, checkedAt]);
};
