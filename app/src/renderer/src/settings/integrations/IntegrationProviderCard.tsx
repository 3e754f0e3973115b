import type { ConnectedAccount, InboxProvider } from '@morvela/contract/integrations';
import { Button, StatusPill } from '@morvela/ui';
import { CircleAlert, CircleCheck, Plus, Trash2 } from 'lucide-react';
import { formatShortDate } from '../../formatters/dates.ts';
import { settingsTexts } from '../../locales/enSettings.ts';

export type IntegrationProvider = {
  id: InboxProvider;
  name: string;
  description: string;
  supportsMultiple: boolean;
  accounts: ConnectedAccount[];
};

type Props = {
  provider: IntegrationProvider;
  onConnect: (providerId: InboxProvider) => void;
  onDisconnect: (providerId: InboxProvider, accountId: string) => void;
};

/** One service, with the firm's accounts there. */
export const IntegrationProviderCard = ({ provider, onConnect, onDisconnect }: Props) => {
  const { t } = settingsTexts;
  const { id, name, description, supportsMultiple, accounts } = provider;
  const isConnected = accounts.length > 0;
  return (
    <section aria-label={name} className="rounded-lg border p-4">
      <div className="flex flex-wrap items-center justify-between gap-x-4 gap-y-3">
        <div className="min-w-0 flex-1 basis-60">
          <div className="flex flex-wrap items-center gap-2">
            <h3 className="m-0 text-sm font-semibold text-neutral-900">{name}</h3>
            <StatusPill status={isConnected ? 'success' : 'neutral'}>
              {isConnected
                ? t('providerCard.connected', { count: accounts.length })
                : t('providerCard.notConnected')}
            </StatusPill>
          </div>
          <p className="m-0 mt-1 text-[13px] text-neutral-500">{description}</p>
        </div>
        {(supportsMultiple || !isConnected) && (
          <Button variant="primary" size="small" icon={<Plus size={14} />} onClick={() => onConnect(id)}>
            {t(isConnected ? 'providerCard.addAccount' : 'providerCard.connect')}
          </Button>
        )}
      </div>
      {isConnected && (
        <ul className="m-0 mt-3 list-none rounded-lg border p-0">
          {accounts.map(account => (
            <AccountRow
              key={account.id}
              account={account}
              onDisconnect={() => onDisconnect(id, account.id)}
            />
          ))}
        </ul>
      )}
    </section>
  );
};

const AccountRow = ({ account, onDisconnect }: { account: ConnectedAccount; onDisconnect: () => void }) => {
  const { t } = settingsTexts;
  const { label, connectedAt, status } = account;
  return (
    <li className="flex flex-wrap items-center gap-x-3 gap-y-2 border-b px-3 py-2 last:border-b-0">
      {status === 'active' ? (
        <CircleCheck size={16} aria-hidden className="shrink-0 text-success-600" />
      ) : (
        <CircleAlert size={16} aria-label={t('providerCard.troubled')} className="shrink-0 text-danger-500" />
      )}
      <span title={label} className="min-w-32 flex-1 truncate text-[13px] font-medium text-neutral-900">
        {label}
      </span>
      <span className="text-xs text-neutral-500">
        {t('providerCard.connectedOn', { date: formatShortDate(connectedAt) })}
      </span>
      <Button size="small" icon={<Trash2 size={14} />} onClick={onDisconnect}>
        {t('providerCard.disconnect')}
      </Button>
    </li>
  );
};
