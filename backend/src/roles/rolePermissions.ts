import type { Permission } from '@morvela/contract/permissions';
import type { RolePermissionMatrix, RolePermissionsBody } from '@morvela/contract/rolePermissions';
import { and, asc, eq } from 'drizzle-orm';
import { inFirm, type Tx } from '../database/database.ts';
import { settingsChanged } from '../firms/settingsChanged.ts';
import type { Member } from '../http/member.ts';
import { forbidden, notFound } from '../http/refusals.ts';
import { notify } from '../notifications/notify.ts';
import { accessChanged } from '../realtime/checkConnections.ts';
import { effectivePermissions, isLockedRole } from '../users/roles.ts';
import { members, roles } from '../users/userTables.ts';
import { type Feature, RIGHTS_MODULES } from './rightsModules.ts';

const FEATURES = RIGHTS_MODULES.flatMap(({ features }) => features);
const OFFERED = new Set<string | undefined>(FEATURES.flatMap(({ read, write }) => [read, write]));

const keyOf = ({ read, write }: Feature) => read ?? write ?? '';

type Role = typeof roles.$inferSelect;

const rightsOfRole = ({ code, ownPermissions }: Role) =>
  effectivePermissions({ roleCode: code, ownPermissions, granted: null, revoked: null });

export const getRolePermissionMatrix = (member: Member): Promise<RolePermissionMatrix> =>
  inFirm(member, async tx => {
    const found = await tx
      .select()
      .from(roles)
      .where(eq(roles.firmId, member.firmId))
      .orderBy(asc(roles.rank));
    return {
      roles: found.map(role => {
        const held = new Set(rightsOfRole(role));
        const isLocked = isLockedRole(role.code);
        return {
          roleId: role.id,
          code: role.code,
          label: role.name,
          isLocked,
          isCustomised: !isLocked && role.ownPermissions !== null,
          readFeatures: FEATURES.filter(({ read }) => read && held.has(read)).map(keyOf),
          writeFeatures: FEATURES.filter(({ write }) => write && held.has(write)).map(keyOf),
        };
      }),
      modules: RIGHTS_MODULES.map(({ module, label, features }) => ({
        module,
        label,
        features: features.map(feature => ({
          key: keyOf(feature),
          label: feature.label,
          description: feature.description,
          supportsRead: feature.read !== undefined,
          supportsWrite: feature.write !== undefined,
          impliedReadFeatures: feature.needs ?? [],
        })),
      })),
    };
  });

export const updateRolePermissions = (member: Member, roleId: string, chosen: RolePermissionsBody) =>
  changeRole(member, roleId, role => {
    // What the matrix doesn't offer stays as it is.
    const others = rightsOfRole(role).filter(key => !OFFERED.has(key));
    return [...new Set([...others, ...rightsFor(chosen)])];
  });

export const resetRolePermissions = (member: Member, roleId: string) =>
  changeRole(member, roleId, () => null);

/** Whoever may write something may also read it, and what else it takes. */
const rightsFor = ({ readFeatures, writeFeatures }: RolePermissionsBody) => {
  const rights = new Set<Permission>();
  for (const feature of FEATURES) {
    const { read, write, needs = [] } = feature;
    const isWritten = write !== undefined && writeFeatures.includes(keyOf(feature));
    if (read && (isWritten || readFeatures.includes(read))) rights.add(read);
    if (isWritten) for (const right of [write, ...needs]) rights.add(right);
  }
  return rights;
};

const changeRole = (member: Member, roleId: string, choose: (role: Role) => string[] | null) =>
  inFirm(member, async tx => {
    const role = await findRole(tx, roleId);
    if (isLockedRole(role.code))
      throw forbidden(`The ${role.name} designation always has full access and cannot be restricted.`);
    const ownPermissions = choose(role);
    await tx.update(roles).set({ ownPermissions }).where(eq(roles.id, role.id));
    accessChanged(tx);
    settingsChanged(tx, member);
    const [before, now] = [new Set(rightsOfRole(role)), new Set(rightsOfRole({ ...role, ownPermissions }))];
    const isSame = before.size === now.size && [...before].every(key => now.has(key));
    if (!isSame) await tellHolders(tx, member, role);
  });

const tellHolders = async (tx: Tx, { firmId, userId }: Member, role: Role) => {
  const holders = await tx
    .select({ userId: members.userId })
    .from(members)
    .where(and(eq(members.firmId, firmId), eq(members.roleId, role.id), eq(members.status, 'ACTIVE')));
  const told = holders.map(holder => holder.userId).filter(id => id !== userId);
  await notify(tx, firmId, told, {
    category: 'ROLE',
    type: 'PERMISSIONS_CHANGED',
    title: 'Your permissions have changed',
    body: `Your firm has changed what the designation ${role.name} may see and do.`,
  });
};

const findRole = async (tx: Tx, roleId: string) => {
  const [role] = await tx.select().from(roles).where(eq(roles.id, roleId)).for('no key update');
  if (!role) throw notFound('This designation was not found.');
  return role;
};
