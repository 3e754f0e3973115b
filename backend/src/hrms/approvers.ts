import type { Permission } from '@morvela/contract/permissions';
import { and, eq, isNull, notInArray, or, sql } from 'drizzle-orm';
import { alias } from 'drizzle-orm/pg-core';
import type { Tx } from '../database/database.ts';
import { can, type Member } from '../http/member.ts';
import { readColleagues } from '../users/colleagues.ts';
import { members } from '../users/userTables.ts';
import { departments, employees } from './staffTables.ts';
import { hrRecord } from './workforce.ts';

/** What lets somebody decide, and what makes that count for the whole firm. */
const RIGHTS = {
  leave: { deciding: 'hrms:leave:approve', everybody: 'hrms:leave:view.all' },
  attendance: { deciding: 'hrms:attendance:correction.approve', everybody: 'hrms:attendance:view.all' },
} as const satisfies Record<string, Record<string, Permission>>;
type Area = keyof typeof RIGHTS;

const readDeciders = async (tx: Tx, firmId: string, area: Area) => {
  const { deciding, everybody } = RIGHTS[area];
  const people = await readColleagues(tx, firmId, eq(members.status, 'ACTIVE'));
  return people
    .filter(person => person.can(deciding))
    .map(person => ({ userId: person.userId, forEverybody: person.can(everybody) }));
};

/** Those who decide for the whole firm, for somebody else than themselves. */
export const findHr = async (tx: Tx, firmId: string, userId: string, area: Area) =>
  (await readDeciders(tx, firmId, area))
    .filter(decider => decider.forEverybody && decider.userId !== userId)
    .map(decider => decider.userId);

const head = alias(departments, 'department_of_head');

/**
 * Who is told that somebody waits for a decision: their manager, else the head of their department, as far as these may
 * decide, else all who decide for the whole firm. Nobody is asked about themselves while somebody else is there.
 */
export const findApprovers = async (tx: Tx, firmId: string, userId: string, area: Area) => {
  const [deciders, [person]] = await Promise.all([
    readDeciders(tx, firmId, area),
    tx
      .select({ managerId: members.reportsToUserId, headId: head.headUserId })
      .from(members)
      .leftJoin(employees, hrRecord)
      .leftJoin(head, and(eq(head.firmId, employees.firmId), eq(head.id, employees.departmentId)))
      .where(and(eq(members.firmId, firmId), eq(members.userId, userId))),
  ]);
  const others = deciders.filter(decider => decider.userId !== userId);
  const first = [person?.managerId, person?.headId].find(id => others.some(other => other.userId === id));
  return first ? [first] : others.filter(({ forEverybody }) => forEverybody).map(other => other.userId);
};

/** The people whose leave waits for this person: those whom `findApprovers` would send here, or everybody's. */
export const isDecidedBy = async (tx: Tx, member: Member, mayDecideOwn: boolean) => {
  const { firmId, userId } = member;
  const isOther = mayDecideOwn ? undefined : sql`${members.userId} <> ${userId}`;
  if (can(member, RIGHTS.leave.everybody)) return and(eq(members.firmId, firmId), isOther);
  const deciders = await readDeciders(tx, firmId, 'leave');
  const hasNoManagerForIt = or(
    isNull(members.reportsToUserId),
    notInArray(
      members.reportsToUserId,
      deciders.map(decider => decider.userId),
    ),
  );
  const isInOwnDepartment = sql`exists (select from employees e
    join departments d on d.firm_id = e.firm_id and d.id = e.department_id
    where e.firm_id = ${members.firmId} and e.user_id = ${members.userId} and d.head_user_id = ${userId})`;
  return and(
    eq(members.firmId, firmId),
    isOther,
    or(
      eq(members.reportsToUserId, userId),
      and(hasNoManagerForIt, isInOwnDepartment),
      mayDecideOwn ? eq(members.userId, userId) : undefined,
    ),
  );
};
