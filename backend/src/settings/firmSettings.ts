import type { FirmSettings, UpdateFirmSettingsBody } from '@morvela/contract/firmSettings';
import { eq, getTableColumns } from 'drizzle-orm';
import { columnDefaults } from '../database/columnDefaults.ts';
import { inFirm, type Tx } from '../database/database.ts';
import { firms } from '../firms/firmTable.ts';
import { settingsChanged } from '../firms/settingsChanged.ts';
import type { Member } from '../http/member.ts';
import { firmSettings } from './firmSettingsTable.ts';

const { firmId: _key, ...columns } = getTableColumns(firmSettings);

export const getFirmSettings = (member: Member) => inFirm(member, tx => readFirmSettings(tx, member.firmId));

export const readFirmSettings = async (tx: Tx, firmId: string): Promise<FirmSettings> => {
  const [[saved], [firm]] = await Promise.all([
    tx.select(columns).from(firmSettings).where(eq(firmSettings.firmId, firmId)),
    tx.select({ gstin: firms.gstin }).from(firms).where(eq(firms.id, firmId)),
  ]);
  const settings = saved ?? columnDefaults(columns);
  // Whoever isn't registered for GST may not collect it.
  return firm?.gstin ? settings : { ...settings, gstRate: 0 };
};

export const saveFirmSettings = (member: Member, changes: UpdateFirmSettingsBody): Promise<FirmSettings> =>
  inFirm(member, async tx => {
    await tx
      .insert(firmSettings)
      .values({ ...changes, firmId: member.firmId })
      // An empty change must be one, too.
      .onConflictDoUpdate({ target: firmSettings.firmId, set: { ...changes, firmId: member.firmId } });
    settingsChanged(tx, member);
    return readFirmSettings(tx, member.firmId);
  });
