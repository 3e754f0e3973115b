import type { FirmSettings } from '@morvela/contract/firmSettings';
import { eq, getTableColumns } from 'drizzle-orm';
import { columnDefaults } from '../database/columnDefaults.ts';
import { inFirm, type Tx } from '../database/database.ts';
import { settingsChanged } from '../firms/settingsChanged.ts';
import type { Member } from '../http/member.ts';
import { firmSettings } from './firmSettingsTable.ts';

const { firmId: _key, ...columns } = getTableColumns(firmSettings);

export const getFirmSettings = (member: Member) => inFirm(member, tx => readFirmSettings(tx, member.firmId));

export const readFirmSettings = async (tx: Tx, firmId: string): Promise<FirmSettings> => {
  const [saved] = await tx.select(columns).from(firmSettings).where(eq(firmSettings.firmId, firmId));
  return saved ?? columnDefaults(columns);
};

export const saveFirmSettings = (member: Member, settings: FirmSettings): Promise<FirmSettings> =>
  inFirm(member, async tx => {
    await tx
      .insert(firmSettings)
      .values({ ...settings, firmId: member.firmId })
      .onConflictDoUpdate({ target: firmSettings.firmId, set: settings });
    settingsChanged(tx, member);
    return settings;
  });
