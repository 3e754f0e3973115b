import type { ClientPortalLogin } from '@morvela/contract/clients';
import { Button, Modal } from '@morvela/ui';
import { clientsTexts } from '../../locales/enClients.ts';
import { LoginDetails } from '../../widgets/LoginDetails.tsx';
import { CopyClientLogin } from '../create/NewClientLogin.tsx';

type Props = { open: boolean; login: ClientPortalLogin | undefined; onClose: () => void };

/** A client's new temporary password, for this once. */
export const NewPasswordModal = ({ open, login, onClose }: Props) => {
  const { t } = clientsTexts;
  return (
    <Modal
      open={open}
      onCancel={onClose}
      destroyOnHidden
      width={480}
      title={t('regenModal.title')}
      footer={
        <div className="flex justify-end gap-2">
          {login && <CopyClientLogin {...login} />}
          <Button variant="primary" onClick={onClose}>
            {t('regenModal.done')}
          </Button>
        </div>
      }
    >
      <p className="mt-0 text-[13px] text-neutral-600">{t('regenModal.description')}</p>
      <LoginDetails
        rows={[
          [t('regenModal.loginEmail'), login?.email],
          [t('regenModal.temporaryPassword'), login?.password],
        ]}
      />
    </Modal>
  );
};
