import type { Client } from '@morvela/contract/clients';
import { AiInsightBox, InfoGrid, InfoRow, Tabs } from '@morvela/ui';
import { useState } from 'react';
import { ClientAssigneeSelect } from '../clients/ClientAssigneeSelect.tsx';
import { useUpdateClientMutation } from '../clients/clientsApi.ts';
import { ClientEnrichmentPanel } from '../clients/enrichment/ClientEnrichmentPanel.tsx';
import type { clientRowActions } from '../clients/register/clientFilters.ts';
import { clientsTexts } from '../locales/enClients.ts';
import { useIsManagingPartner } from '../permissions/useIsManagingPartner.ts';
import type { buildClientProfile, ProfileField } from './clientProfile.ts';

type Props = {
  client: Client;
  profile: ReturnType<typeof buildClientProfile>;
  rights: ReturnType<typeof clientRowActions>;
};

const WIDE_VALUE_CHARS = 45;
const FULL_VALUE_CHARS = 110;

const valueSpan = (value: string) => {
  if (value.length > FULL_VALUE_CHARS) return 3;
  return value.length > WIDE_VALUE_CHARS ? 2 : 1;
};

export const ClientOverview = ({ client, profile, rights }: Props) => {
  const { t } = clientsTexts;
  const [chosen, setChosen] = useState<string>('INCOME_TAX');
  const groups = profile.portalGroups;
  const group = groups.find(({ key }) => key === chosen) ?? groups[0];
  return (
    <>
      <ClientEnrichmentPanel client={client} />
      <AiInsightBox title={t('profile.overview.aiRiskSummary')}>
        {t('profile.overview.noRiskSummary')}
      </AiInsightBox>
      <InfoGrid className="shrink-0">
        <Rows rows={profile.overview} />
        <InfoRow
          bare
          label={t('profile.overview.assignedUser')}
          value={<ClientIncharge client={client} mayAssign={rights.canAssign} />}
        />
      </InfoGrid>
      {group && (
        <section className="grid shrink-0 gap-3">
          <Tabs
            items={groups.map(({ key, label, rows }) => ({ key, label, badge: rows.length }))}
            activeKey={group.key}
            onChange={setChosen}
          />
          <InfoGrid>
            <Rows rows={group.rows} />
          </InfoGrid>
        </section>
      )}
    </>
  );
};

const Rows = ({ rows }: { rows: ProfileField[] }) =>
  rows.map(({ label, value }) => (
    <InfoRow key={label} bare label={label} value={value} span={valueSpan(value)} />
  ));

const ClientIncharge = ({ client, mayAssign }: { client: Client; mayAssign: boolean }) => {
  const { t } = clientsTexts;
  const [updateClient, { isLoading }] = useUpdateClientMutation();
  const isManagingPartner = useIsManagingPartner();
  const { id, assignedToUserId, assignedTo } = client;
  if (!isManagingPartner) return assignedTo?.name ?? t('profile.overview.unassigned');
  return (
    <ClientAssigneeSelect
      label={t('profile.overview.assignedUser')}
      className="w-full max-w-60"
      assignedTo={assignedTo}
      assignedToUserId={assignedToUserId}
      disabled={isLoading || !mayAssign}
      onChange={userId => void updateClient({ id, body: { assignedToUserId: userId } })}
    />
  );
};
