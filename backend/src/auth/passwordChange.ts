import { isStrongPassword, PASSWORD_MAX_LENGTH, PASSWORD_MIN_LENGTH } from '@morvela/contract/auth';
import { eq } from 'drizzle-orm';
import { acrossFirms, type Tx } from '../database/database.ts';
import { badRequest, notSignedIn } from '../http/refusals.ts';
import type { Person } from '../http/member.ts';
import { setPassword } from '../identity/accounts.ts';
import { users } from '../users/userTables.ts';

const RECENT_SIGN_IN_MS = 15 * 60_000;

export const WEAK_PASSWORD = `Password must be ${PASSWORD_MIN_LENGTH}–${PASSWORD_MAX_LENGTH} characters and contain at least one uppercase letter, one lowercase letter, one number, and one special character.`;

/** Replaces a temporary password. Later, it takes a fresh sign-in: a token alone must not lock its owner out. */
export const changePassword = async (person: Person, newPassword: string) => {
  const isRecent = Date.now() - person.signedInAt.getTime() < RECENT_SIGN_IN_MS;
  if (!person.isPasswordChangeRequired && !isRecent)
    throw notSignedIn('Please sign in again to change your password.');
  await acrossFirms(tx => setPermanentPassword(tx, person.userId, newPassword));
};

export const setPermanentPassword = async (tx: Tx, userId: string, newPassword: string) => {
  if (!isStrongPassword(newPassword)) throw badRequest(WEAK_PASSWORD, 'WEAK_PASSWORD');
  await tx.update(users).set({ isPasswordChangeRequired: false }).where(eq(users.id, userId));
  await setPassword(tx, userId, newPassword);
};
