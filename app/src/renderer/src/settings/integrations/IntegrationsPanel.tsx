import type { InboxProvider } from '@morvela/contract/integrations';
import { ErrorState } from '@morvela/ui';
import { useState } from 'react';
import { SectionTitle } from '../../forms/SectionTitle.tsx';
import { useDisconnectAccountMutation, useGetConnectedAccountsQuery } from '../../inbox/integrationsApi.ts';
import { settingsTexts } from '../../locales/enSettings.ts';
import { LoadingLine } from '../../widgets/LoadingLine.tsx';
import { SettingsSection } from '../../widgets/SettingsSection.tsx';
import { ConnectAppPasswordModal } from './ConnectAppPasswordModal.tsx';
import { ConnectEmailModal } from './ConnectEmailModal.tsx';
import { ConnectWhatsAppModal } from './ConnectWhatsAppModal.tsx';
import { HuddleSettingsSection } from './HuddleSettingsSection.tsx';
import { IntegrationProviderCard } from './IntegrationProviderCard.tsx';

const SECTIONS = [
  { name: 'messaging', providers: ['whatsapp'] },
  { name: 'email', providers: ['gmail', 'outlook', 'yahoo'] },
] as const;

/** The outside accounts whose messages reach the inbox, and what the firm allows of calls. */
export const IntegrationsPanel = () => {
  const { t } = settingsTexts;
  const { data: accounts, isError, refetch } = useGetConnectedAccountsQuery();
  const [disconnect] = useDisconnectAccountMutation();
  // A dialog that closes still names its provider.
  const [{ provider, isOpen }, setDialog] = useState({ provider: 'gmail' as InboxProvider, isOpen: false });
  const stopConnecting = () => setDialog({ provider, isOpen: false });

  const cardOf = (id: InboxProvider) => (
    <IntegrationProviderCard
      key={id}
      provider={{
        id,
        name: t(`providers.${id}.name`),
        description: t(`providers.${id}.description`),
        supportsMultiple: true,
        accounts: accounts?.filter(account => account.provider === id) ?? [],
      }}
      onConnect={chosen => setDialog({ provider: chosen, isOpen: true })}
      onDisconnect={(_provider, accountId) => void disconnect(accountId)}
    />
  );
  return (
    <>
      <SectionTitle
        title={t('integrations.sectionTitle')}
        description={t('integrations.sectionDescription')}
      />
      <HuddleSettingsSection />
      {SECTIONS.map(({ name, providers }) => (
        <SettingsSection
          key={name}
          title={t(`integrations.${name}Title`)}
          subtitle={t(`integrations.${name}Subtitle`)}
        >
          {accounts ? (
            <div className="grid grid-cols-1 gap-3">{providers.map(cardOf)}</div>
          ) : isError ? (
            <ErrorState title={t('integrations.loadError')} onRetry={() => void refetch()} />
          ) : (
            <LoadingLine>{t('integrations.loading')}</LoadingLine>
          )}
        </SettingsSection>
      ))}
      <ConnectWhatsAppModal open={isOpen && provider === 'whatsapp'} onClose={stopConnecting} />
      <ConnectEmailModal
        open={isOpen && (provider === 'gmail' || provider === 'outlook')}
        provider={provider === 'outlook' ? 'outlook' : 'gmail'}
        onClose={stopConnecting}
      />
      <ConnectAppPasswordModal
        open={isOpen && provider === 'yahoo'}
        provider="yahoo"
        providerName={t('email.providers.yahoo.name')}
        onClose={stopConnecting}
      />
    </>
  );
};
