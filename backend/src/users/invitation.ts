import { normalizeMobile } from '@morvela/contract/indianIdentifiers';
import { type InvitedUser, type InviteUserBody, TAKEN, type UserCredentials } from '@morvela/contract/users';
import { and, eq, ne } from 'drizzle-orm';
import { acrossFirms, type Tx } from '../database/database.ts';
import type { Member } from '../http/member.ts';
import { conflict } from '../http/refusals.ts';
import {
  giveFirstPassword,
  hasOwnAccount,
  makeNewPassword,
  type NewPassword,
  setPassword,
  untilSignInsCount,
} from '../identity/accounts.ts';
import { makePassword } from '../secrets/hashing.ts';
import { addMember } from './addMember.ts';
import {
  findAdministered,
  findAssignableRole,
  refuseFormerManager,
  refuseTakenPhone,
  takeTurnForPeople,
} from './administration.ts';
import type { RoleCode } from './roles.ts';
import { members, users } from './userTables.ts';

/** The new colleague signs in with a password for one time. Whoever has an account already keeps their own. */
export const inviteUser = async (admin: Member, invited: InviteUserBody): Promise<InvitedUser> => {
  const { name, expertise, reportsToUserId } = invited;
  const email = invited.email.toLowerCase();
  const phone = normalizeMobile(invited.phone);
  const password = await makeNewPassword(makePassword());
  const user = await acrossFirms(async tx => {
    await takeTurnForPeople(tx, admin);
    const role = await findAssignableRole(tx, admin, invited.roleId);
    await refuseTakenEmail(tx, admin, email);
    await refuseTakenPhone(tx, admin, phone);
    await refuseFormerManager(tx, admin, reportsToUserId);
    const person = { email, name, phone, expertise, reportsToUserId, roleCode: role.code as RoleCode };
    const added = await addMember(tx, admin.firmId, person);
    return { ...added, hasPassword: added.isNew && (await giveFirstPassword(tx, added.id, password)) };
  });
  return { userId: user.id, ...(user.hasPassword && { credentials: { email, password: password.text } }) };
};

const refuseTakenEmail = async (tx: Tx, { firmId }: Member, email: string) => {
  const [known] = await tx
    .select({ userId: members.userId })
    .from(members)
    .where(and(eq(members.firmId, firmId), eq(members.email, email)));
  if (known) throw conflict('A user with this email already exists', TAKEN.email);
};

/** For a colleague who cannot sign in any more. The old password stops at once, and the new one has to be replaced. */
export const regenerateUserPassword = async (
  admin: Member,
  userId: string,
): Promise<{ credentials: UserCredentials }> => {
  const password = await makeNewPassword(makePassword());
  const email = await acrossFirms(tx => replacePassword(tx, admin, userId, password));
  await untilSignInsCount();
  return { credentials: { email, password: password.text } };
};

const replacePassword = async (tx: Tx, admin: Member, userId: string, password: NewPassword) => {
  const { person } = await findAdministered(tx, admin, userId);
  const [elsewhere] = await tx
    .select({ firmId: members.firmId })
    .from(members)
    .where(and(eq(members.userId, userId), ne(members.firmId, admin.firmId)))
    .limit(1);
  const [user] = await tx
    .update(users)
    .set({ isPasswordChangeRequired: true })
    .where(eq(users.id, userId))
    .returning();
  // The account opens more than this firm, and its password would too.
  if (elsewhere || (user?.isSuperAdmin && !admin.isSuperAdmin) || (await hasOwnAccount(tx, userId)))
    throw conflict(
      'This person also uses their account outside your firm. Only they can set a new password, with “Forgot password?” on the sign-in page.',
    );
  await setPassword(tx, userId, password);
  return person.email;
};
