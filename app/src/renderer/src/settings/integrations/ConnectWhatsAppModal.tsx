import { Alert, Button, Modal, Spinner } from '@morvela/ui';
import { Link2, MessageCircle } from 'lucide-react';
import { useState } from 'react';
import { screenSettings } from '../../../../shared/buildSettings.ts';
import {
  useCompleteWhatsAppSignupMutation,
  useLazyGetWhatsAppConnectUrlQuery,
} from '../../inbox/integrationsApi.ts';
import { settingsTexts } from '../../locales/enSettings.ts';
import { toasts } from '../../notices/toasts.ts';
import { type ApiError, apiErrorMessage } from '../../requests/apiErrors.ts';

const { t } = settingsTexts;

const STEPS = ['embeddedStep1', 'embeddedStep2', 'embeddedStep3', 'embeddedStep4'] as const;

/** What the sign-up page says with the address on which it ends. */
const parseOutcome = (callbackUrl: string) => {
  const query = URL.parse(callbackUrl)?.searchParams;
  return {
    wabaId: query?.get('waba_id') || undefined,
    code: query?.get('code') || undefined,
    error: query?.get('error') || undefined,
  };
};

const windowClosedByUser = (error: string | undefined) => !error || error === 'Window closed by user';

const failureText = (error: unknown) => {
  const { status } = error as ApiError;
  if (status === 400) return apiErrorMessage(error, t('whatsapp.errorConnect'));
  if (status === 403) return t('whatsapp.errorNoPermission');
  if (status === 'FETCH_ERROR' || status === 'TIMEOUT_ERROR') return t('whatsapp.errorOffline');
  return t('whatsapp.errorConnect');
};

type Outcome = { error?: string; notice?: string };
const CANCELLED: Outcome = { notice: t('whatsapp.cancelledNotice') };

const outcomeOf = (error: string | undefined): Outcome => {
  if (error === 'cancelled') return CANCELLED;
  return {
    error: t(
      error === 'new_number_not_supported' ? 'whatsapp.errorNewNumberNotSupported' : 'whatsapp.errorConnect',
    ),
  };
};

/** Connects a number that the firm uses already, on a page that opens in a window of the host. */
export const ConnectWhatsAppModal = ({ open, onClose }: { open: boolean; onClose: () => void }) => {
  const [getConnectUrl] = useLazyGetWhatsAppConnectUrlQuery();
  const [completeSignup] = useCompleteWhatsAppSignupMutation();
  const [isLaunching, setIsLaunching] = useState(false);
  const [outcome, setOutcome] = useState<Outcome>({});

  /** Nothing is left to say once the number is connected. */
  const signUp = async (): Promise<Outcome | undefined> => {
    const openWindow = window.api?.oauth?.openWindow;
    if (!openWindow) return { error: t('whatsapp.errorNoPopup') };
    const asked = await getConnectUrl();
    if (!asked.data) return { error: failureText(asked.error) };
    const shown = await openWindow(asked.data.url, asked.data.redirectUri);
    if (!shown.success)
      return windowClosedByUser(shown.error) ? CANCELLED : { error: t('whatsapp.errorWindow') };
    const { wabaId, code, error } = parseOutcome(shown.callbackUrl);
    if (error || !wabaId) return outcomeOf(error);
    const { data, error: failure } = await completeSignup({ wabaId, ...(code && { code }) });
    if (!data) return { error: failureText(failure) };
    toasts.success(t('whatsapp.connected', { label: data.label }));
    return undefined;
  };
  const connect = async () => {
    setOutcome({});
    setIsLaunching(true);
    const told = await signUp();
    setIsLaunching(false);
    if (told) setOutcome(told);
    else onClose();
  };
  const close = () => {
    if (isLaunching) return;
    setOutcome({});
    onClose();
  };
  return (
    <Modal
      open={open}
      onCancel={close}
      destroyOnHidden
      width={520}
      title={
        <span className="flex items-center gap-2">
          <MessageCircle size={18} aria-hidden className="text-success-600" />
          {t('whatsapp.title')}
        </span>
      }
      footer={
        <div className="flex justify-end gap-2">
          <Button disabled={isLaunching} onClick={close}>
            {t('whatsapp.cancel')}
          </Button>
          <Button variant="primary" loading={isLaunching} onClick={() => void connect()}>
            {t('whatsapp.connect')}
          </Button>
        </div>
      }
    >
      <div className="grid grid-cols-1 gap-4 py-2 text-[13px] text-neutral-700">
        <p className="m-0 flex gap-3">
          <Link2 size={18} aria-hidden className="mt-0.5 shrink-0 text-success-600" />
          {t('whatsapp.embeddedIntro')}
        </p>
        {outcome.error && <Alert type="error" message={outcome.error} />}
        {outcome.notice && <Alert message={outcome.notice} />}
        {isLaunching && (
          <output className="flex gap-3">
            <Spinner size="small" />
            {t('whatsapp.launchingNotice')}
          </output>
        )}
        <div className="rounded-lg border bg-surface-page p-3">
          <div className="mb-1 font-semibold text-neutral-900">{t('whatsapp.help.title')}</div>
          <ol className="m-0 list-decimal ps-5">
            {STEPS.map(step => (
              <li key={step}>{t(`whatsapp.help.${step}`)}</li>
            ))}
          </ol>
        </div>
        <p className="m-0">
          {t('whatsapp.introAfter')}{' '}
          <a
            href={`${screenSettings.whatsAppDocsUrl}/docs/whatsapp/embedded-signup`}
            target="_blank"
            rel="noreferrer"
            className="font-medium text-primary-700"
          >
            {t('whatsapp.cloudApiLink')}
          </a>
        </p>
      </div>
    </Modal>
  );
};
