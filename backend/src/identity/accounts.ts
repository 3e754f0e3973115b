import { setTimeout as sleep } from 'node:timers/promises';
import { and, eq, isNull, sql } from 'drizzle-orm';
import type { Tx } from '../database/database.ts';
import { accessChanged } from '../realtime/checkConnections.ts';
import { settings } from '../settings.ts';
import { users } from '../users/userTables.ts';
import { setFirebasePassword } from './firebaseAccounts.ts';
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
  if (settings.identity.firebaseProjectId) {
    const [user] = await tx.select().from(users).where(eq(users.id, userId));
    if (user) await setFirebasePassword(user, text);
  }
  // That of a real project's account, too: it tells whether somebody wants to keep their temporary password.
  await tx
    .insert(passwords)
    .values({ userId, hash })
    .onConflictDoUpdate({ target: passwords.userId, set: { hash, changedAt: new Date() } });
  await endSessions(tx, userId);
};

/** Signs somebody out on all devices: with a new password, or when they lose their account. */
export const endSessions = async (tx: Tx, userId: string) => {
  // Whoever is signing in just now is on record before the sessions end.
  await tx.select({ id: users.id }).from(users).where(eq(users.id, userId)).for('no key update');
  await tx
    .update(users)
    .set({ sessionsValidFrom: sql`clock_timestamp()` })
    .where(eq(users.id, userId));
  await tx.delete(signIns).where(eq(signIns.userId, userId));
  // A link from an earlier mail would let whoever reads it undo this.
  await tx
    .update(passwordResets)
    .set({ expiresAt: new Date() })
    .where(and(eq(passwordResets.userId, userId), isNull(passwordResets.usedAt)));
  accessChanged(tx);
};

/** A real project tells the time of a sign-in in whole seconds: within this one it could not be told from older ones. */
export const untilSignInsCount = async () => {
  if (settings.identity.firebaseProjectId) await sleep(1000 - (Date.now() % 1000));
};
