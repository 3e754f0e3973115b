import type { ClientPortalLogin } from '@morvela/contract/clients';
import { Alert, Button } from '@morvela/ui';
import { Check, Copy } from 'lucide-react';
import { useEffect, useRef, useState } from 'react';
import { clientsTexts } from '../../locales/enClients.ts';
import { copyToClipboard } from '../../browser/copyToClipboard.ts';

const COPIED_MS = 2000;

/** The client's way into the client portal. Nobody can see it again. */
export const NewClientLogin = ({ email, password }: ClientPortalLogin) => {
  const { t } = clientsTexts;
  return (
    <div className="grid gap-4">
      <Alert
        type="success"
        message={t('createModal.successTitle')}
        description={t('createModal.successDescription')}
      />
      <dl className="grid gap-3 rounded-lg border bg-neutral-50 p-4">
        {[
          [t('createModal.loginEmail'), email],
          [t('createModal.temporaryPassword'), password],
        ].map(([label, value]) => (
          <div key={label}>
            <dt className="text-xs text-neutral-500">{label}</dt>
            <dd className="font-mono text-sm break-all text-neutral-900 select-text">{value}</dd>
          </div>
        ))}
      </dl>
    </div>
  );
};

export const CopyLoginButton = ({ email, password }: ClientPortalLogin) => {
  const { t } = clientsTexts;
  const [isCopied, setIsCopied] = useState(false);
  const button = useRef<HTMLElement>(null);
  // The button that had the focus went with the form.
  useEffect(() => button.current?.focus(), []);
  useEffect(() => {
    if (!isCopied) return undefined;
    const end = setTimeout(() => setIsCopied(false), COPIED_MS);
    return () => clearTimeout(end);
  }, [isCopied]);
  const copy = async () => setIsCopied(await copyToClipboard(`Email: ${email}\nPassword: ${password}`));
  return (
    <Button
      ref={button}
      icon={isCopied ? <Check size={14} /> : <Copy size={14} />}
      onClick={() => void copy()}
    >
      {t(isCopied ? 'createModal.copied' : 'createModal.copyCredentials')}
    </Button>
  );
};
