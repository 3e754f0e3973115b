import { setTimeout as sleep } from 'node:timers/promises';
import { and, eq, isNull, sql } from 'drizzle-orm';
import type { Tx } from '../database/database.ts';
import { accessChanged } from '../realtime/checkConnections.ts';
import { settings } from '../settings.ts';
import { users } from '../users/userTables.ts';
import { hasOwnFirebaseAccount, setFirebasePassword } from './firebaseAccounts.ts';
import { passwordResets, passwords, signIns } from './identityTables.ts';
import { hashPassword } from '../secrets/hashing.ts';

/** Made before the transaction that sets it: working out a hash takes a while, and connections are few. */
export type NewPassword = { text: string; hash: string };

export const makeNewPassword = async (text: string): Promise<NewPassword> => ({
  text,
  hash: await hashPassword(text),
});

/** Gives somebody a new password at the identity provider. It ends every session and link from before. */
export const setPassword = async (tx: Tx, userId: string, { text, hash }: NewPassword) => {
  const inProject = await findInProject(tx, userId);
  const validFrom = inProject && (await setFirebasePassword(inProject, text));
  // That of a real project's account, too: it tells whether somebody wants to keep their temporary password.
  await tx
    .insert(passwords)
    .values({ userId, hash })
    .onConflictDoUpdate({ target: passwords.userId, set: { hash, changedAt: new Date() } });
  await endSessions(tx, userId, validFrom);
};

/**
 * A password for somebody's first sign-in, which they have to replace. Whoever has an account of their own at the
 * identity provider goes on with it and gets none: the answer is false.
 */
export const giveFirstPassword = async (tx: Tx, userId: string, password: NewPassword) => {
  const isNeeded = !(await hasOwnAccount(tx, userId));
  await tx.update(users).set({ isPasswordChangeRequired: isNeeded }).where(eq(users.id, userId));
  if (isNeeded) await setPassword(tx, userId, password);
  return isNeeded;
};

/** Whether the account also opens what is not Morvela's: only its owner may set a password then. */
export const hasOwnAccount = async (tx: Tx, userId: string) => {
  const inProject = await findInProject(tx, userId);
  return inProject ? hasOwnFirebaseAccount(inProject) : false;
};

const findInProject = async (tx: Tx, userId: string) => {
  if (!settings.identity.firebaseProjectId) return undefined;
  const [user] = await tx.select().from(users).where(eq(users.id, userId));
  return user;
};

/**
 * Signs somebody out on all devices: with a new password, or when they lose their account. A provider that tells the
 * times of sign-ins by a clock of its own also tells from when on they count.
 */
export const endSessions = async (tx: Tx, userId: string, validFrom?: Date) => {
  // Whoever is signing in just now is on record before the sessions end.
  await tx.select({ id: users.id }).from(users).where(eq(users.id, userId)).for('no key update');
  await tx
    .update(users)
    .set({ sessionsValidFrom: validFrom ?? sql`clock_timestamp()` })
    .where(eq(users.id, userId));
  await tx.delete(signIns).where(eq(signIns.userId, userId));
  // A link from an earlier mail would let whoever reads it undo this.
  await tx
    .update(passwordResets)
    .set({ expiresAt: new Date() })
    .where(and(eq(passwordResets.userId, userId), isNull(passwordResets.usedAt)));
  accessChanged(tx);
};

/** A real project tells the time of a sign-in in whole seconds: those of the second in which a password was set don't count. */
export const untilSignInsCount = async () => {
  if (settings.identity.firebaseProjectId) await sleep(1000);
};
