import { Button, Modal } from '@morvela/ui';
import { Download } from 'lucide-react';
import { useState } from 'react';
import { commonTexts } from '../locales/enCommon.ts';
import { ControlKit } from '../theme/ControlKit.tsx';
import { useUpdateStatus } from './useUpdateStatus.ts';

export const UpdateModal = () => {
  const { t } = commonTexts;
  const { status, pendingVersion, restart } = useUpdateStatus();
  const [dismissedVersion, setDismissedVersion] = useState<string | null>(null);
  const [isRestarting, setIsRestarting] = useState(false);
  const dismiss = () => setDismissedVersion(pendingVersion);

  return (
    <ControlKit>
      <Modal
        open={status === 'ready' && pendingVersion !== null && pendingVersion !== dismissedVersion}
        width={420}
        onCancel={dismiss}
        title={
          <span className="flex items-center gap-2">
            <Download size={18} className="text-primary-600" />
            {t('update.title')}
          </span>
        }
        footer={
          <div className="flex justify-end gap-2">
            <Button variant="secondary" disabled={isRestarting} onClick={dismiss}>
              {t('update.later')}
            </Button>
            <Button
              variant="primary"
              loading={isRestarting}
              onClick={() => {
                setIsRestarting(true);
                restart();
              }}
            >
              {t('update.restart')}
            </Button>
          </div>
        }
      >
        <p>{t('update.body', { version: pendingVersion ?? '' })}</p>
      </Modal>
    </ControlKit>
  );
};
