import type { HrmsSettings, HrmsSettingsBody } from '@morvela/contract/hrms';
import { eq, getTableColumns } from 'drizzle-orm';
import { columnDefaults } from '../database/columnDefaults.ts';
import { inFirm } from '../database/database.ts';
import type { Member } from '../http/member.ts';
import { hrmsSettings } from './hrmsSettingsTable.ts';

const { firmId: _key, ...columns } = getTableColumns(hrmsSettings);

export const getHrmsSettings = (member: Member): Promise<HrmsSettings> =>
  inFirm(member, async tx => {
    const [saved] = await tx.select(columns).from(hrmsSettings).where(eq(hrmsSettings.firmId, member.firmId));
    return saved ?? columnDefaults(columns);
  });

export const saveHrmsSettings = (member: Member, settings: HrmsSettingsBody): Promise<HrmsSettings> =>
  inFirm(member, async tx => {
    const [saved] = await tx
      .insert(hrmsSettings)
      .values({ ...settings, firmId: member.firmId })
      .onConflictDoUpdate({ target: hrmsSettings.firmId, set: settings })
      .returning(columns);
    return { ...columnDefaults(columns), ...saved };
  });
