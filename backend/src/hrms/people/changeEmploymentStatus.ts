import { type ChangeEmploymentStatusBody, EXIT_STATUSES, LOGIN_PERMITTED } from '@morvela/contract/employees';
import { and, eq } from 'drizzle-orm';
import { inFirm } from '../../database/database.ts';
import { todayInIndia } from '../../firms/today.ts';
import type { Member } from '../../http/member.ts';
import { badRequest, forbidden } from '../../http/refusals.ts';
import { changeSignIn } from '../../users/administration.ts';
import { employees, hrChanges } from '../staffTables.ts';
import { giveEmployeeCodes } from './employeeCodes.ts';
import { findEmployee } from './employees.ts';

/** Takes the sign-in away from whoever doesn't work here for now, and gives it back. */
export const changeEmploymentStatus = (member: Member, userId: string, body: ChangeEmploymentStatusBody) =>
  inFirm(member, async tx => {
    const { firmId } = member;
    const { employmentStatus, reason, dateOfExit } = body;
    if (userId === member.userId) throw forbidden('You cannot change your own employment status.');
    const isExit = EXIT_STATUSES.includes(employmentStatus);
    if (isExit && dateOfExit && dateOfExit > todayInIndia())
      throw badRequest('The last working day cannot be after today. Until then, choose "On notice period".');
    await giveEmployeeCodes(tx, member);
    const before = await findEmployee(tx, member, userId);
    await tx
      .update(employees)
      // A day that was typed for another status doesn't count.
      .set({ employmentStatus, exitedDay: isExit ? dateOfExit : null })
      .where(and(eq(employees.firmId, firmId), eq(employees.userId, userId)));
    const canLogin = LOGIN_PERMITTED.includes(employmentStatus);
    if (canLogin !== before.canLogin) await changeSignIn(tx, member, userId, canLogin);
    await tx.insert(hrChanges).values({
      firmId,
      userId,
      kind: 'EMPLOYMENT_STATUS',
      before: { employmentStatus: before.employmentStatus },
      after: { employmentStatus, dateOfExit: isExit ? dateOfExit : undefined },
      reason,
      changedByUserId: member.userId,
    });
    return findEmployee(tx, member, userId);
  });
