import { Button, cn } from '@morvela/ui';
import { ChevronDown } from 'lucide-react';
import { useState } from 'react';
import { commonTexts } from '../../locales/enCommon.ts';
import { openAlertSettings, sendTestAlert } from './desktopAlertsSetup.ts';

/** For whom the system shows no alerts, though it could. */
export const DesktopAlertsHelp = () => {
  const { t } = commonTexts;
  const [isOpen, setIsOpen] = useState(false);
  return (
    <div className="border-t px-4 py-2 text-sm">
      <button
        type="button"
        aria-expanded={isOpen}
        onClick={() => setIsOpen(!isOpen)}
        className="flex w-full cursor-pointer items-center justify-between text-neutral-600 focus-visible:outline-2 focus-visible:outline-primary-600"
      >
        {t('notifications.desktop.helpToggle')}
        <ChevronDown size={14} aria-hidden className={cn('transition-transform', isOpen && 'rotate-180')} />
      </button>
      {isOpen && (
        <>
          <p className="mt-1.5 text-neutral-500">{t('notifications.desktop.helpBody')}</p>
          <Button variant="link" size="small" className="px-0" onClick={sendTestAlert}>
            {t('notifications.desktop.sendTest')}
          </Button>
          <Button variant="link" size="small" onClick={() => void openAlertSettings()}>
            {t('notifications.desktop.openSettings')}
          </Button>
        </>
      )}
    </div>
  );
};
