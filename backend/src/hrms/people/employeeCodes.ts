import { and, asc, eq, isNull, sql } from 'drizzle-orm';
import type { Tx } from '../../database/database.ts';
import { takeTurn } from '../../database/takeTurn.ts';
import { members } from '../../users/userTables.ts';
import { hrmsSettings } from '../hrmsSettingsTable.ts';
import { employees } from '../staffTables.ts';
import { hrRecord, joinedDay } from '../workforce.ts';

/** "EMP-0042" */
const toEmployeeCode = (prefix: string, number: number) => `${prefix}-${String(number).padStart(4, '0')}`;

/** Whoever is new gets the next employee ID as soon as HR looks, in the order in which people joined. */
export const giveEmployeeCodes = async (tx: Tx, { firmId }: { firmId: string }) => {
  const readNew = () =>
    tx
      .select({ userId: members.userId })
      .from(members)
      .leftJoin(employees, hrRecord)
      .where(and(eq(members.firmId, firmId), isNull(employees.employeeCode)))
      .orderBy(joinedDay, asc(members.createdAt), asc(members.name), asc(members.userId));
  if ((await readNew()).length === 0) return;
  await takeTurn(tx, firmId, 'employee-codes');
  const people = await readNew();
  if (people.length === 0) return;
  const [settings] = await tx
    .insert(hrmsSettings)
    .values({ firmId, employeeLastNumber: people.length })
    .onConflictDoUpdate({
      target: hrmsSettings.firmId,
      set: { employeeLastNumber: sql`${hrmsSettings.employeeLastNumber} + ${people.length}` },
    })
    .returning();
  const first = (settings?.employeeLastNumber ?? 0) - people.length + 1;
  await tx
    .insert(employees)
    .values(
      people.map(({ userId }, index) => ({
        firmId,
        userId,
        employeeCode: toEmployeeCode(settings?.employeePrefix ?? '', first + index),
      })),
    )
    .onConflictDoUpdate({
      target: [employees.firmId, employees.userId],
      set: { employeeCode: sql`excluded.employee_code` },
    });
};
