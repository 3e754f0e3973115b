import { EXPERTISE_OPTIONS, type ExpertiseItem } from '@morvela/contract/expertise';
import type { ChoicesQuery, Role } from '@morvela/contract/users';
import { and, asc, count, eq, ilike } from 'drizzle-orm';
import { inFirm } from '../database/database.ts';
import { anywhere } from '../database/holdsWords.ts';
import { lastPageOf } from '../database/lastPageOf.ts';
import type { Member } from '../http/member.ts';
import { roles } from './userTables.ts';

/** The roles of the firm, the most senior first. */
export const listRoles = (member: Member, { page, limit, search }: ChoicesQuery) =>
  inFirm(member, async tx => {
    const where = and(
      eq(roles.firmId, member.firmId),
      search ? ilike(roles.name, anywhere(search)) : undefined,
    );
    const [[counted], data] = await Promise.all([
      tx.select({ total: count() }).from(roles).where(where),
      tx
        .select({ id: roles.id, name: roles.name })
        .from(roles)
        .where(where)
        .orderBy(asc(roles.rank), asc(roles.name))
        .limit(limit)
        .offset((page - 1) * limit),
    ]);
    const total = counted?.total ?? 0;
    return { data: data satisfies Role[], meta: { total, page, limit, lastPage: lastPageOf(total, limit) } };
  });

export const listExpertise = ({ page, limit, search = '' }: ChoicesQuery) => {
  const found = EXPERTISE_OPTIONS.filter(({ label }) => label.toLowerCase().includes(search.toLowerCase()));
  const total = found.length;
  const data = found
    .slice((page - 1) * limit, page * limit)
    .map(({ value, label }): ExpertiseItem => ({ code: value, name: label }));
  return { data, meta: { total, page, limit, lastPage: lastPageOf(total, limit) } };
};
