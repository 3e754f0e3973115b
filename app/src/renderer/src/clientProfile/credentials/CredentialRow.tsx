import type { ClientCredential } from '@morvela/contract/clients';
import { Alert, Button, StatusPill } from '@morvela/ui';
import { Check, Copy, Eye, EyeOff, KeyRound, Pencil } from 'lucide-react';
import { useEffect, useState } from 'react';
import { copyToClipboard } from '../../browser/copyToClipboard.ts';
import { formatDisplayDate } from '../../formatters/dates.ts';
import { clientsTexts } from '../../locales/enClients.ts';
import { PORTAL_LABELS } from '../clientProfile.ts';

type Props = {
  login: ClientCredential;
  canReveal: boolean;
  isRevealing: boolean;
  /** Missing while it is hidden. */
  password?: string;
  error?: string;
  onToggleReveal: () => void;
  onEdit?: () => void;
};

const dateOf = (date: string | undefined) => (date ? formatDisplayDate(date) : '—');

export const CredentialRow = ({
  login,
  canReveal,
  isRevealing,
  password,
  error,
  onToggleReveal,
  onEdit,
}: Props) => {
  const { t } = clientsTexts;
  const { portalType, username, isActive, createdAt, lastRotatedAt } = login;
  const isRevealed = password !== undefined;
  const portal = PORTAL_LABELS[portalType];
  return (
    <section aria-label={portal} className="grid gap-2 rounded-lg border bg-surface-card p-4">
      <div className="flex flex-wrap items-center gap-x-3 gap-y-2">
        <KeyRound size={16} className="text-neutral-400" aria-hidden />
        <div className="min-w-0">
          <h2 className="m-0 text-[13px] font-semibold text-neutral-900">{portal}</h2>
          <div className="font-mono text-xs wrap-anywhere text-neutral-600">{username}</div>
        </div>
        <StatusPill size="sm" status={isActive ? 'success' : 'neutral'}>
          {t(isActive ? 'credentials.active' : 'credentials.inactive')}
        </StatusPill>
        <div className="ml-auto flex gap-2">
          {canReveal && (
            <Button
              size="small"
              loading={isRevealing}
              icon={isRevealed ? <EyeOff size={13} /> : <Eye size={13} />}
              onClick={onToggleReveal}
            >
              {t(isRevealed ? 'credentials.hide' : 'credentials.reveal')}
            </Button>
          )}
          {onEdit && (
            <Button size="small" icon={<Pencil size={13} />} onClick={onEdit}>
              {t('credentials.edit')}
            </Button>
          )}
        </div>
      </div>
      <p className="m-0 flex gap-x-4 text-xs text-neutral-500">
        <span>{t('credentials.created', { date: dateOf(createdAt) })}</span>
        <span>{t('credentials.rotated', { date: dateOf(lastRotatedAt) })}</span>
      </p>
      {error && <Alert type="error" message={error} />}
      {isRevealed && (
        <div className="flex items-center gap-3 rounded-lg bg-neutral-50 px-3 py-1.5">
          <code className="min-w-0 flex-1 text-[13px] break-all">
            {password || t('credentials.emptyPassword')}
          </code>
          {password && <CopyButton text={password} />}
        </div>
      )}
    </section>
  );
};

const COPIED_MS = 1500;

const CopyButton = ({ text }: { text: string }) => {
  const { t } = clientsTexts;
  const [isCopied, setIsCopied] = useState(false);
  useEffect(() => {
    if (!isCopied) return undefined;
    const timer = setTimeout(() => setIsCopied(false), COPIED_MS);
    return () => clearTimeout(timer);
  }, [isCopied]);
  const copy = async () => setIsCopied(await copyToClipboard(text));
  return (
    <Button
      size="small"
      variant="link"
      icon={isCopied ? <Check size={13} /> : <Copy size={13} />}
      onClick={() => void copy()}
    >
      {t(isCopied ? 'credentials.copied' : 'credentials.copy')}
    </Button>
  );
};
