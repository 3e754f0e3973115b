import type { ClientCredential, TaxPortal } from '@morvela/contract/clients';
import { Alert, Button, Empty, ErrorState } from '@morvela/ui';
import { KeyRound, Plus } from 'lucide-react';
import { useState } from 'react';
import { clientsApi, useGetClientCredentialsQuery } from '../../clients/clientsApi.ts';
import { useFailure } from '../../forms/useFailure.ts';
import { useIsShown } from '../../forms/useIsShown.ts';
import { clientsTexts } from '../../locales/enClients.ts';
import { useRoleCapabilities } from '../../permissions/roleCapabilities.ts';
import { type ApiError, apiErrorMessage } from '../../requests/apiErrors.ts';
import { useAppDispatch } from '../../store/storeHooks.ts';
import { CredentialRow } from './CredentialRow.tsx';
import { type EditedLogin, SaveLoginModal } from './SaveLoginModal.tsx';
import { SaveLoginsModal } from './SaveLoginsModal.tsx';
import { LoadingLine } from '../../widgets/LoadingLine.tsx';

type Props = { clientId: string; canEdit: boolean };
type Dialog = 'both' | EditedLogin;

const PORTALS: TaxPortal[] = ['INCOME_TAX', 'GST'];

/** A client's logins to the tax portals. One password shows at a time, and only while the panel does. */
export const ClientCredentialsPanel = ({ clientId, canEdit }: Props) => {
  const { t } = clientsTexts;
  const { canViewClientCredentials } = useRoleCapabilities();
  const { data: logins, isLoading, isError, refetch } = useGetClientCredentialsQuery(clientId);
  const { place, isShown } = useIsShown<HTMLDivElement>();
  const reveal = useReveal(clientId, isShown);
  const [dialog, setDialog] = useState<Dialog>();
  const close = () => {
    setDialog(undefined);
    reveal.hide();
  };

  if (isLoading) {
    return <LoadingLine>{t('credentials.loading')}</LoadingLine>;
  }
  if (!logins || isError) {
    return (
      <ErrorState
        title={t('credentials.loadErrorTitle')}
        description={t('credentials.loadErrorDescription')}
        retryLabel={t('profile.tryAgain')}
        onRetry={() => void refetch()}
      />
    );
  }
  const missing = PORTALS.filter(portal => !logins.some(({ portalType }) => portalType === portal));
  const [portal] = missing;
  const add = () => {
    if (portal) setDialog(missing.length > 1 ? 'both' : { portal });
  };
  const editLogin = ({ portalType, username }: ClientCredential) =>
    setDialog({ portal: portalType, username });
  return (
    <div ref={place} className="grid shrink-0 gap-3">
      <Alert
        icon={<KeyRound />}
        message={t('credentials.bannerTitle')}
        description={t('credentials.bannerDescription')}
        action={
          canEdit &&
          portal &&
          logins.length > 0 && (
            <Button variant="primary" icon={<Plus size={14} />} onClick={add}>
              {t('credentials.addCredential')}
            </Button>
          )
        }
      />
      {logins.length === 0 && (
        <div className="flex flex-col items-center gap-3 py-6">
          <Empty description={t('credentials.empty')} />
          {canEdit && (
            <Button variant="primary" icon={<Plus size={14} />} onClick={add}>
              {t('credentials.addBoth')}
            </Button>
          )}
        </div>
      )}
      {logins.map(login => (
        <CredentialRow
          key={login.id}
          login={login}
          canReveal={canViewClientCredentials}
          isRevealing={reveal.askedId === login.id}
          password={reveal.shown?.id === login.id ? reveal.shown.password : undefined}
          error={reveal.failedId === login.id ? reveal.error : undefined}
          onToggleReveal={() => void reveal.toggle(login.id)}
          onEdit={canEdit ? () => editLogin(login) : undefined}
        />
      ))}
      <SaveLoginsModal open={dialog === 'both'} onClose={close} clientId={clientId} />
      {dialog && dialog !== 'both' && (
        <SaveLoginModal open onClose={close} clientId={clientId} login={dialog} />
      )}
    </div>
  );
};

/** The revealed password lives here alone: neither the store nor a cache ever holds it. */
const useReveal = (clientId: string, isShown: () => boolean) => {
  const { t } = clientsTexts;
  const dispatch = useAppDispatch();
  const [askedId, setAskedId] = useState<string>();
  const [shown, setShown] = useState<{ id: string; password: string }>();
  const [failedId, setFailedId] = useState<string>();
  const { error, fail, clearError } = useFailure(isShown);
  const hide = () => {
    setShown(undefined);
    clearError();
  };
  const toggle = async (id: string) => {
    if (shown?.id === id) return setShown(undefined);
    clearError();
    setAskedId(id);
    const reveal = clientsApi.endpoints.revealClientCredential;
    const answer = await dispatch(reveal.initiate({ clientId, credentialId: id }, { track: false }));
    setAskedId(undefined);
    if (answer.data) return isShown() && setShown({ id, password: answer.data.password });
    const isForbidden = (answer.error as ApiError | undefined)?.status === 403;
    const message = isForbidden
      ? t('credentials.forbidden')
      : apiErrorMessage(answer.error, t('credentials.revealError'));
    setFailedId(id);
    return fail(message);
  };
  return { askedId, shown, failedId, error, hide, toggle };
};
