import type { NotificationPreferencesBody } from '@morvela/contract/notifications';
import { Alert, Button, Skeleton } from '@morvela/ui';
import { useEffect, useState } from 'react';
import { settingsTexts } from '../../locales/enSettings.ts';
import { toasts } from '../../notices/toasts.ts';
import { useGetNotificationPreferencesQuery } from '../../notifications/notificationsApi.ts';
import { changePreferences } from '../../notifications/preferences.ts';
import { SettingsSection } from '../../widgets/SettingsSection.tsx';
import { DoNotDisturbSettings } from './DoNotDisturbSettings.tsx';
import { NotificationChannelMatrix } from './NotificationChannelMatrix.tsx';

const CLOCK_TICK_MS = 30_000;

const useNow = () => {
  const [now, setNow] = useState(() => new Date());
  useEffect(() => {
    const clock = setInterval(() => setNow(new Date()), CLOCK_TICK_MS);
    return () => clearInterval(clock);
  }, []);
  return now;
};

/** How the person is told of things, on every device and in every firm. */
export const NotificationPreferencesSection = () => {
  const { t } = settingsTexts;
  const now = useNow();
  const { data: prefs, isError, refetch } = useGetNotificationPreferencesQuery();
  const change = async (changes: NotificationPreferencesBody) => {
    if (await changePreferences(changes)) toasts.error(t('notificationPrefs.saveError'));
  };
  const save = (changes: NotificationPreferencesBody) => void change(changes);
  if (prefs) {
    return (
      <SettingsSection isFlush>
        <DoNotDisturbSettings prefs={prefs} now={now} onChange={save} />
        <NotificationChannelMatrix prefs={prefs} onChange={save} />
        <p className="m-0 px-5 py-3 text-[13px] text-neutral-500">{t('notificationPrefs.footer')}</p>
      </SettingsSection>
    );
  }
  return (
    <SettingsSection isFlush>
      <div className="p-5">
        {isError ? (
          <Alert
            type="error"
            message={t('notificationPrefs.loadError')}
            action={
              <Button size="small" onClick={() => void refetch()}>
                {t('notificationPrefs.retry')}
              </Button>
            }
          />
        ) : (
          <Skeleton active title={false} paragraph={{ rows: 4 }} />
        )}
      </div>
    </SettingsSection>
  );
};
