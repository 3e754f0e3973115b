import type { FirmSettings } from '@morvela/contract/firmSettings';
import { eq, getTableColumns } from 'drizzle-orm';
import { columnDefaults } from '../database/columnDefaults.ts';
import { inFirm } from '../database/database.ts';
import { firmSettings } from '../firms/firmSettingsTable.ts';
import type { Member } from '../http/member.ts';

const { firmId: _key, ...columns } = getTableColumns(firmSettings);

export const getFirmSettings = (member: Member): Promise<FirmSettings> =>
  inFirm(member, async tx => {
    const [saved] = await tx.select(columns).from(firmSettings).where(eq(firmSettings.firmId, member.firmId));
    return saved ?? columnDefaults(columns);
  });

export const saveFirmSettings = (member: Member, settings: FirmSettings): Promise<FirmSettings> =>
  inFirm(member, async tx => {
    await tx
      .insert(firmSettings)
      .values({ ...settings, firmId: member.firmId })
      .onConflictDoUpdate({ target: firmSettings.firmId, set: settings });
    return settings;
  });
