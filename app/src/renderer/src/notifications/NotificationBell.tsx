import { LateOverlay } from '@morvela/ui';
import { Bell } from 'lucide-react';
import { useRef, useState } from 'react';
import { commonTexts } from '../locales/enCommon.ts';
import { BELOW_TITLE_BAR } from '../window/belowTitleBar.ts';
import { TitleBarButton } from '../window/TitleBarButton.tsx';
import { AlertChip } from './alerts/AlertChip.tsx';
import { useDesktopAlertsSetup } from './alerts/desktopAlertsSetup.ts';
import { useDesktopNotifications } from './alerts/useDesktopNotifications.ts';
import { NotificationPanel } from './NotificationPanel.tsx';
import {
  useGetNotificationPreferencesQuery,
  useGetUnreadNotificationCountQuery,
} from './notificationsApi.ts';
import { useAppBadge } from './useAppBadge.ts';

const BADGE_MAX = 99;

export const NotificationBell = () => {
  const { t } = commonTexts;
  const [isOpen, setIsOpen] = useState(false);
  // A quick second opening finds the first one's panel still fading out, and is to begin anew all the same.
  const [openings, setOpenings] = useState(0);
  const { data, fulfilledTimeStamp } = useGetUnreadNotificationCountQuery(undefined, {
    refetchOnFocus: true,
  });
  const unread = data?.unread ?? 0;
  useAppBadge(unread);
  // Calls and alerts look there for whether they are welcome.
  useGetNotificationPreferencesQuery();
  useDesktopNotifications(data, fulfilledTimeStamp);
  const canAlert = useDesktopAlertsSetup();

  const bell = useRef<HTMLSpanElement>(null);
  const show = (open: boolean) => {
    setIsOpen(open);
    if (open) setOpenings(openings + 1);
    // The panel had the focus; without the bell the keyboard would start again at the top of the page.
    else bell.current?.querySelector('button')?.focus();
  };

  const button = (
    <span ref={bell} className="relative inline-flex">
      <TitleBarButton
        label={unread > 0 ? t('notifications.unreadBadge', { count: unread }) : t('actions.notifications')}
        tip={isOpen ? '' : t('actions.notifications')}
        aria-expanded={isOpen}
      >
        <Bell size={16} />
      </TitleBarButton>
      {unread > 0 && (
        <span
          aria-hidden
          className="pointer-events-none absolute -top-0.5 left-3.5 min-w-4 rounded-full bg-danger-500 px-1 text-center text-xxs font-semibold text-white"
        >
          {unread > BADGE_MAX ? `${BADGE_MAX}+` : unread}
        </span>
      )}
    </span>
  );
  return (
    <span className="relative">
      <LateOverlay open={isOpen} onOpenChange={show} trigger={button}>
        {(anchor, { Popover }) => (
          <Popover
            trigger="click"
            placement="bottomRight"
            align={BELOW_TITLE_BAR}
            arrow={false}
            open={isOpen}
            onOpenChange={show}
            destroyOnHidden
            styles={{ container: { padding: 0 } }}
            content={
              <NotificationPanel
                key={openings}
                unread={unread}
                canAlert={canAlert}
                onClose={() => show(false)}
              />
            }
          >
            {anchor}
          </Popover>
        )}
      </LateOverlay>
      <AlertChip onShowAll={() => show(true)} />
    </span>
  );
};
