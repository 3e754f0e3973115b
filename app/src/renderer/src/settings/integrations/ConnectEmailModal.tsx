import type { OAuthProvider } from '@morvela/contract/integrations';
import { Alert, Button, Modal } from '@morvela/ui';
import { Mail } from 'lucide-react';
import { useRef, useState } from 'react';
import { OAUTH_LOOPBACK_REDIRECT_URI } from '../../../../shared/oauthLoopback.ts';
import { useCompleteOAuthMutation, useLazyGetOAuthUrlQuery } from '../../inbox/integrationsApi.ts';
import { settingsTexts } from '../../locales/enSettings.ts';
import { apiErrorMessage } from '../../requests/apiErrors.ts';

const OAUTH_PROVIDER_META = {
  gmail: { label: 'Gmail', mark: 'G', tone: 'bg-danger-400/10 text-danger-600' },
  outlook: { label: 'Outlook / Microsoft 365', mark: 'O', tone: 'bg-primary-50 text-primary-700' },
} as const satisfies Record<OAuthProvider, object>;

const NOTES = ['read', 'storage', 'disconnect'] as const;

type Props = { open: boolean; provider: OAuthProvider; onClose: () => void };

/** Connects a mailbox on its provider's own page: Gmail's opens in the browser, Outlook's in a window of the host. */
export const ConnectEmailModal = ({ open, provider, onClose }: Props) => {
  const { t } = settingsTexts;
  const [getOAuthUrl] = useLazyGetOAuthUrlQuery();
  const [completeOAuth] = useCompleteOAuthMutation();
  const [step, setStep] = useState<'idle' | 'consent' | 'exchange'>('idle');
  const [error, setError] = useState('');
  const attempt = useRef(0);
  const { label, mark, tone } = OAUTH_PROVIDER_META[provider];

  const fail = (message: string) => {
    setStep('idle');
    setError(message);
  };
  const connect = async () => {
    attempt.current += 1;
    const { current: own } = attempt;
    const isGivenUp = () => attempt.current !== own;
    setError('');
    const { openBrowser, openWindow } = window.api?.oauth ?? {};
    if (!openBrowser || !openWindow) return fail(t('email.errorNoPopup'));

    setStep('consent');
    const isGmail = provider === 'gmail';
    const asked = await getOAuthUrl({
      provider,
      ...(isGmail && { redirectUri: OAUTH_LOOPBACK_REDIRECT_URI }),
    });
    if (isGivenUp()) return undefined;
    if (!asked.data) return fail(apiErrorMessage(asked.error, t('email.errorFailed')));

    const { url, redirectUri } = asked.data;
    const consent = await (isGmail ? openBrowser(url) : openWindow(url, redirectUri));
    if (isGivenUp()) return undefined;
    if (!consent.success) return fail(consent.error || t('email.errorCancelled'));

    setStep('exchange');
    const answer = await completeOAuth({ provider, callbackUrl: consent.callbackUrl });
    if (answer.error) return fail(apiErrorMessage(answer.error, t('email.errorFailed')));
    setStep('idle');
    return onClose();
  };

  // The browser's page can be given up from here; the host's window has a close button of its own.
  const mayClose = step === 'idle' || (step === 'consent' && provider === 'gmail');
  const close = () => {
    if (!mayClose) return;
    if (step !== 'idle') {
      attempt.current += 1;
      void window.api?.oauth?.cancelBrowser?.();
    }
    fail('');
    onClose();
  };
  return (
    <Modal
      open={open}
      onCancel={close}
      destroyOnHidden
      width={480}
      title={
        <span className="flex items-center gap-2">
          <Mail size={18} aria-hidden className="text-primary-600" />
          {`${t('email.connect')} ${label}`}
        </span>
      }
      footer={
        <div className="flex justify-end gap-2">
          <Button disabled={!mayClose} onClick={close}>
            {t('email.cancel')}
          </Button>
          <Button variant="primary" loading={step !== 'idle'} onClick={() => void connect()}>
            {`${t('email.signInWith')} ${label}`}
          </Button>
        </div>
      }
    >
      <div className="grid grid-cols-1 gap-4 py-2">
        <div className="flex items-center gap-4">
          <span
            aria-hidden
            className={`grid size-12 shrink-0 place-items-center rounded-xl text-xl font-bold ${tone}`}
          >
            {mark}
          </span>
          <p className="m-0 text-[13px] text-neutral-700">{t('email.description', { provider: label })}</p>
        </div>
        {error && <Alert type="error" message={error} />}
        <ul className="m-0 list-disc ps-5 text-[13px] text-neutral-600">
          {NOTES.map(note => (
            <li key={note}>{t(`email.notes.${note}`)}</li>
          ))}
        </ul>
      </div>
    </Modal>
  );
};
