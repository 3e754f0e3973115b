import { SectionTitle } from '../../forms/SectionTitle.tsx';
import { settingsTexts } from '../../locales/enSettings.ts';
import { DesktopSettingsSection } from './DesktopSettingsSection.tsx';
import { NotificationPreferencesSection } from './NotificationPreferencesSection.tsx';

export const NotificationsPanel = () => {
  const { t } = settingsTexts;
  return (
    <>
      <SectionTitle
        title={t('notifications.sectionTitle')}
        description={t('notifications.sectionDescription')}
      />
      <NotificationPreferencesSection />
      <DesktopSettingsSection />
    </>
  );
};
