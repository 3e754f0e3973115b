import { useEffect, useState } from 'react';
import { settingsTexts } from '../../locales/enSettings.ts';
import { toasts } from '../../notices/toasts.ts';
import { setInAppAlertPrefs, useInAppAlertPrefs } from '../../notifications/inAppAlertPrefs.ts';
import { SettingsSection } from '../../widgets/SettingsSection.tsx';
import { ToggleRow } from '../../widgets/ToggleRow.tsx';

/** Whether the application opens with the computer. Nothing where the computer cannot do that. */
const useOpenAtLogin = () => {
  const { t } = settingsTexts;
  const [isOn, setIsOn] = useState<boolean>();
  const [isChanging, setIsChanging] = useState(false);
  useEffect(() => {
    void window.api?.app?.getOpenAtLogin?.().then(
      ({ supported, enabled }) => supported && setIsOn(enabled),
      () => undefined,
    );
  }, []);
  const change = async (isWanted: boolean) => {
    if (isChanging) return;
    setIsChanging(true);
    try {
      const state = await window.api?.app?.setOpenAtLogin?.(isWanted);
      if (state) setIsOn(state.enabled);
    } catch {
      toasts.error(t('desktop.saveError'));
    }
    setIsChanging(false);
  };
  return [isOn, change] as const;
};

/** What belongs to this computer alone. */
export const DesktopSettingsSection = () => {
  const { t } = settingsTexts;
  const [opensAtLogin, changeOpenAtLogin] = useOpenAtLogin();
  const { enabled, sound } = useInAppAlertPrefs();
  if (!window.api?.app) return null;
  return (
    <SettingsSection title={t('desktop.title')}>
      {opensAtLogin !== undefined && (
        <ToggleRow
          setting={{
            key: 'openAtLogin',
            label: t('desktop.openAtLogin'),
            description: t('desktop.openAtLoginHint'),
            enabled: opensAtLogin,
          }}
          onChange={isWanted => void changeOpenAtLogin(isWanted)}
        />
      )}
      <ToggleRow
        setting={{
          key: 'inAppAlerts',
          label: t('desktop.inAppAlerts'),
          description: t('desktop.inAppAlertsHint'),
          enabled,
        }}
        onChange={isWanted => setInAppAlertPrefs({ enabled: isWanted })}
      />
      {enabled && (
        <ToggleRow
          setting={{
            key: 'inAppSound',
            label: t('desktop.inAppSound'),
            description: t('desktop.inAppSoundHint'),
            enabled: sound,
          }}
          onChange={isWanted => setInAppAlertPrefs({ sound: isWanted })}
        />
      )}
    </SettingsSection>
  );
};
