import type { ClientPortalLogin } from '@morvela/contract/clients';
import { Button, Modal } from '@morvela/ui';
import { clientsTexts } from '../../locales/enClients.ts';
import { CopyLoginButton } from '../create/NewClientLogin.tsx';

type Props = { login: ClientPortalLogin | undefined; onClose: () => void };

/** A client's new temporary password, for this once. */
export const NewPasswordModal = ({ login, onClose }: Props) => {
  const { t } = clientsTexts;
  return (
    <Modal
      open={login !== undefined}
      onCancel={onClose}
      destroyOnHidden
      width={480}
      title={t('regenModal.title')}
      footer={
        <div className="flex justify-end gap-2">
          {login && <CopyLoginButton {...login} />}
          <Button variant="primary" onClick={onClose}>
            {t('regenModal.done')}
          </Button>
        </div>
      }
    >
      <p className="mt-0 text-[13px] text-neutral-600">{t('regenModal.description')}</p>
      <dl className="m-0 grid gap-3 rounded-lg border bg-neutral-50 p-4">
        {[
          [t('regenModal.loginEmail'), login?.email],
          [t('regenModal.temporaryPassword'), login?.password],
        ].map(([label, value]) => (
          <div key={label}>
            <dt className="text-xs text-neutral-500">{label}</dt>
            <dd className="m-0 font-mono text-sm break-all text-neutral-900 select-text">{value || '—'}</dd>
          </div>
        ))}
      </dl>
    </Modal>
  );
};
