import type { ClientPortalLogin } from '@morvela/contract/clients';
import { Alert } from '@morvela/ui';
import { clientsTexts } from '../../locales/enClients.ts';
import { CopyLoginButton, LoginDetails } from '../../widgets/LoginDetails.tsx';

/** The client's way into the client portal. */
export const NewClientLogin = ({ email, password }: ClientPortalLogin) => {
  const { t } = clientsTexts;
  return (
    <div className="grid gap-4">
      <Alert
        type="success"
        message={t('createModal.successTitle')}
        description={t('createModal.successDescription')}
      />
      <LoginDetails
        rows={[
          [t('createModal.loginEmail'), email],
          [t('createModal.temporaryPassword'), password],
        ]}
      />
    </div>
  );
};

export const CopyClientLogin = (login: ClientPortalLogin) => {
  const { t } = clientsTexts;
  return (
    <CopyLoginButton
      {...login}
      label={t('createModal.copyCredentials')}
      copiedLabel={t('createModal.copied')}
    />
  );
};
