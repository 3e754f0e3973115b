import { SectionTitle } from '../../forms/SectionTitle.tsx';
import { settingsTexts } from '../../locales/enSettings.ts';
import { RolePermissionsSection } from './RolePermissionsSection.tsx';

export const RolesPanel = () => {
  const { t } = settingsTexts;
  return (
    <>
      <SectionTitle
        title={t('menu.rolesPermissions')}
        description="Control which modules and features each designation can read and write."
      />
      <RolePermissionsSection />
    </>
  );
};
