import { Button, Modal } from '@morvela/ui';
import { commonTexts } from '../locales/enCommon.ts';
import { ControlKit } from '../theme/ControlKit.tsx';
import type { ConfirmRequest } from './confirmDialog.ts';

export function ConfirmDialog({
  request,
  isOpen,
  onAnswer,
}: {
  request: ConfirmRequest;
  isOpen: boolean;
  onAnswer: (isConfirmed: boolean) => void;
}) {
  const { t } = commonTexts;
  return (
    <ControlKit>
      <Modal
        open={isOpen}
        centered
        destroyOnHidden
        width={400}
        title={request.title ?? t('confirm.title', 'Please confirm')}
        onCancel={() => onAnswer(false)}
        footer={
          <div className="flex justify-end gap-2">
            <Button variant="secondary" onClick={() => onAnswer(false)}>
              {request.cancelText ?? t('confirm.cancel', 'Cancel')}
            </Button>
            <Button variant={request.variant ?? 'primary'} onClick={() => onAnswer(true)}>
              {request.okText ?? t('confirm.ok', 'Confirm')}
            </Button>
          </div>
        }
      >
        <p className="whitespace-pre-line">{request.content}</p>
      </Modal>
    </ControlKit>
  );
}
