import { eq, getTableColumns } from 'drizzle-orm';
import { columnDefaults } from '../database/columnDefaults.ts';
import type { Tx } from '../database/database.ts';
import { conflict } from '../http/refusals.ts';
import { hrmsSettings } from './hrmsSettingsTable.ts';

const { firmId: _firm, absencesMarkedThrough: _mark, ...columns } = getTableColumns(hrmsSettings);

export const readHrmsSettings = async (tx: Tx, { firmId }: { firmId: string }) => {
  const [saved] = await tx.select(columns).from(hrmsSettings).where(eq(hrmsSettings.firmId, firmId));
  return saved ?? columnDefaults(columns);
};

/** While HR is off, nothing of the working day is recorded. */
export const requireHrms = async (tx: Tx, firm: { firmId: string }) => {
  const settings = await readHrmsSettings(tx, firm);
  if (!settings.hrmsEnabled) throw conflict('Attendance, leave and visitors are turned off for this firm.');
  return settings;
};
