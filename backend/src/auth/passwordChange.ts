import { isStrongPassword, PASSWORD_MAX_LENGTH, PASSWORD_MIN_LENGTH } from '@morvela/contract/auth';
import { and, eq } from 'drizzle-orm';
import { acrossFirms, type Tx } from '../database/database.ts';
import { badRequest, notSignedIn } from '../http/refusals.ts';
import type { Person } from '../http/member.ts';
import { REVOKED } from '../http/revoked.ts';
import { makeNewPassword, type NewPassword, setPassword, untilSignInsCount } from '../identity/accounts.ts';
import { passwords } from '../identity/identityTables.ts';
import { isPassword } from '../secrets/hashing.ts';
import { users } from '../users/userTables.ts';

const RECENT_SIGN_IN_MS = 15 * 60_000;

export const WEAK_PASSWORD = `Password must be ${PASSWORD_MIN_LENGTH}–${PASSWORD_MAX_LENGTH} characters and contain at least one uppercase letter, one lowercase letter, one number, and one special character.`;

/** Replaces a temporary password. Later, it takes a fresh sign-in: a token alone must not lock its owner out. */
export const changePassword = async (person: Person, newPassword: string) => {
  const isRecent = Date.now() - person.signedInAt.getTime() < RECENT_SIGN_IN_MS;
  if (!person.isPasswordChangeRequired && !isRecent)
    throw notSignedIn('Please sign in again to change your password.');
  await replacePassword(person.userId, newPassword, async (_tx, { sessionsValidFrom }) => {
    if (sessionsValidFrom && person.signedInAt < sessionsValidFrom)
      throw notSignedIn('Your session has ended. Please sign in again.');
  });
};

/** Of two at once the second waits, and then has to claim again what lets it do so: the first may have ended that. */
export const replacePassword = async (
  userId: string,
  newPassword: string,
  claim: (tx: Tx, user: typeof users.$inferSelect) => Promise<void>,
) => {
  const password = await makePermanentPassword(userId, newPassword);
  await acrossFirms(async tx => {
    const isOwn = eq(users.id, userId);
    const [user] = await tx.update(users).set({ isPasswordChangeRequired: false }).where(isOwn).returning();
    if (!user) throw notSignedIn(REVOKED.noUser);
    await claim(tx, user);
    await setPassword(tx, userId, password);
  });
  await untilSignInsCount();
};

const makePermanentPassword = async (userId: string, text: string): Promise<NewPassword> => {
  if (!isStrongPassword(text)) throw badRequest(WEAK_PASSWORD, 'WEAK_PASSWORD');
  const [temporary] = await acrossFirms(tx =>
    tx
      .select({ hash: passwords.hash })
      .from(passwords)
      .innerJoin(users, eq(users.id, passwords.userId))
      .where(and(eq(users.id, userId), eq(users.isPasswordChangeRequired, true))),
  );
  if (temporary && (await isPassword(text, temporary.hash)))
    throw badRequest('This is your temporary password. Please choose another one.', 'TEMPORARY_PASSWORD');
  return makeNewPassword(text);
};
