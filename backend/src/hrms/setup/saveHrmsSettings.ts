import type { HrmsSettings, HrmsSettingsBody } from '@morvela/contract/hrms';
import { inFirm } from '../../database/database.ts';
import type { Member } from '../../http/member.ts';
import { readHrmsSettings } from '../hrmsSettings.ts';
import { hrmsSettings } from '../hrmsSettingsTable.ts';

export const getHrmsSettings = (member: Member): Promise<HrmsSettings> =>
  inFirm(member, tx => readHrmsSettings(tx, member));

export const saveHrmsSettings = (member: Member, changes: HrmsSettingsBody): Promise<HrmsSettings> =>
  inFirm(member, async tx => {
    await tx
      .insert(hrmsSettings)
      .values({ ...changes, firmId: member.firmId })
      // An empty change must be one, too.
      .onConflictDoUpdate({ target: hrmsSettings.firmId, set: { ...changes, firmId: member.firmId } });
    return readHrmsSettings(tx, member);
  });
