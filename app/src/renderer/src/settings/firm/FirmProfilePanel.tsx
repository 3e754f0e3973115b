import { PERMISSIONS } from '@morvela/contract/permissions';
import { useMemo } from 'react';
import { firmProfile } from '../../firm/firmProfile.ts';
import { useGetFirmProfileQuery } from '../../firm/firmsApi.ts';
import { SectionTitle } from '../../forms/SectionTitle.tsx';
import { settingsTexts } from '../../locales/enSettings.ts';
import { usePermissions } from '../../permissions/usePermissions.ts';
import { FirmInformation } from './FirmInformation.tsx';
import { KycDocuments } from './KycDocuments.tsx';

export const FirmProfilePanel = () => {
  const { t } = settingsTexts;
  const mayEdit = usePermissions().has(PERMISSIONS.SETTINGS_UPDATE);
  const { data, isFetching, refetch } = useGetFirmProfileQuery();
  const profile = useMemo(() => data && firmProfile(data), [data]);
  return (
    <>
      <SectionTitle title={t('firm.sectionTitle')} description={t('firm.sectionDescription')} />
      <FirmInformation
        profile={profile}
        isLoading={isFetching && !profile}
        reload={() => void refetch()}
        mayEdit={mayEdit}
      />
      {profile && <KycDocuments documents={profile.documents} mayEdit={mayEdit} />}
    </>
  );
};
