import { eq } from 'drizzle-orm';
import type { Tx } from '../database/database.ts';
import { settings } from '../settings.ts';
import { users } from '../users/userTables.ts';
import { setFirebasePassword } from './firebaseAccounts.ts';
import { passwords, signIns } from './identityTables.ts';
import { hashPassword } from './secrets.ts';

/** Gives somebody a new password at the identity provider. Nobody can prolong a session started with the old one. */
export const setPassword = async (tx: Tx, userId: string, password: string) => {
  if (settings.identity.firebaseProjectId) {
    const [user] = await tx.select().from(users).where(eq(users.id, userId));
    if (user) await setFirebasePassword(user, password);
    return;
  }
  const hash = await hashPassword(password);
  await tx
    .insert(passwords)
    .values({ userId, hash })
    .onConflictDoUpdate({ target: passwords.userId, set: { hash, changedAt: new Date() } });
  await tx.delete(signIns).where(eq(signIns.userId, userId));
};

/** Ends what is running on all devices at the next request: after a reset, or when somebody loses their access. */
export const endSessions = async (tx: Tx, userId: string) => {
  // Tokens count in whole seconds; one made in this very second must stay valid.
  const thisSecond = new Date(Math.floor(Date.now() / 1000) * 1000);
  await tx.update(users).set({ sessionsValidFrom: thisSecond }).where(eq(users.id, userId));
  await tx.delete(signIns).where(eq(signIns.userId, userId));
};
