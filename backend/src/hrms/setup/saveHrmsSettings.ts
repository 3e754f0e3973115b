import type { HrmsSettings, HrmsSettingsBody } from '@morvela/contract/hrms';
import { inFirm } from '../../database/database.ts';
import type { Member } from '../../http/member.ts';
import { readHrmsSettings } from '../hrmsSettings.ts';
import { hrmsSettings } from '../hrmsSettingsTable.ts';

export const getHrmsSettings = (member: Member): Promise<HrmsSettings> =>
  inFirm(member, tx => readHrmsSettings(tx, member));

export const saveHrmsSettings = (member: Member, settings: HrmsSettingsBody): Promise<HrmsSettings> =>
  inFirm(member, async tx => {
    await tx
      .insert(hrmsSettings)
      .values({ ...settings, firmId: member.firmId })
      .onConflictDoUpdate({ target: hrmsSettings.firmId, set: settings });
    return readHrmsSettings(tx, member);
  });
