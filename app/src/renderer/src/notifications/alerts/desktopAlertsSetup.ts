import { useEffect, useState } from 'react';
import { commonTexts } from '../../locales/enCommon.ts';
import { toasts } from '../../notices/toasts.ts';

const WELCOMED_KEY = 'morvela.desktopAlerts.welcomed';

const showLocal = (title: string) => {
  const { t } = commonTexts;
  const body = t('notifications.desktop.welcomeBody');
  void window.api?.notifications?.show?.({ id: 'local:welcome', title, body });
};

/** Once on each computer, for whoever comes first. */
const welcome = () => {
  try {
    if (localStorage.getItem(WELCOMED_KEY)) return;
    localStorage.setItem(WELCOMED_KEY, '1');
  } catch {
    return;
  }
  showLocal(commonTexts.t('notifications.desktop.welcomeTitle'));
};

export const sendTestAlert = () => showLocal(commonTexts.t('notifications.desktop.testTitle'));

export const openAlertSettings = async () => {
  if (!(await window.api?.notifications?.openSettings?.()))
    toasts.info(commonTexts.t('notifications.desktop.settingsUnavailable'));
};

/** Whether this computer's system can show alerts. */
export const useDesktopAlertsSetup = () => {
  const [isSupported, setIsSupported] = useState(false);
  useEffect(() => {
    let isMounted = true;
    const learn = (supported: boolean) => {
      if (!isMounted || !supported) return;
      setIsSupported(true);
      welcome();
    };
    window.api?.notifications?.isSupported?.().then(learn, () => {});
    return () => {
      isMounted = false;
    };
  }, []);
  return isSupported;
};
