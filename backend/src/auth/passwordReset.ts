import { and, eq, getTableColumns, gt, isNull } from 'drizzle-orm';
import { acrossFirms } from '../database/database.ts';
import { countAttempts } from '../http/attempts.ts';
import { html } from '../http/html.ts';
import { ownAddress } from '../http/origins.ts';
import { badRequest, tooManyRequests } from '../http/refusals.ts';
import { passwordResets } from '../identity/identityTables.ts';
import { hashToken, makeToken } from '../secrets/hashing.ts';
import { defineJob, NO_FIRM, startJob } from '../jobs/jobs.ts';
import { sendMail } from '../mail/mail.ts';
import { users } from '../users/userTables.ts';
import { replacePassword } from './passwordChange.ts';

const LINK_LIFE_MS = 3600_000;
const requestsForAddress = countAttempts('reset', 3, 60_000);
const requestsFromCaller = countAttempts('reset-caller', 20, 60_000);

/** Does the same for known and unknown addresses, and leaves the rest to a job: nobody learns who has an account. */
export const requestPasswordReset = async (givenEmail: string, caller: string) => {
  const email = givenEmail.trim().toLowerCase();
  if (!(await requestsFromCaller.allow(caller)) || !(await requestsForAddress.allow(email)))
    throw tooManyRequests('Too many attempts. Please wait a minute and try again.');
  await acrossFirms(tx => startJob(tx, NO_FIRM, sendResetLink, { email }));
};

export const sendResetLink = defineJob('send-reset-link', async (_run, { email }: { email: string }) => {
  const token = makeToken();
  const user = await acrossFirms(async tx => {
    const [user] = await tx
      .select()
      .from(users)
      .where(and(eq(users.email, email), eq(users.access, 'ACTIVE')));
    if (!user) return null;
    const expiresAt = new Date(Date.now() + LINK_LIFE_MS);
    await tx.insert(passwordResets).values({ tokenHash: hashToken(token), userId: user.id, expiresAt });
    return user;
  });
  if (!user) return;
  const link = `${ownAddress()}/password-reset?token=${token}`;
  await sendMail({
    to: { name: user.name, address: user.email },
    subject: 'Set a new Morvela password',
    text: `Hello ${user.name},\n\nset a new password here:\n${link}\n\nThe link works once, within an hour. If you did not ask for it, you can ignore this mail.\n`,
    html: html`<!doctype html>
      <html lang="en">
        <body style="font-family: sans-serif; color: #1f2937">
          <p>Hello ${user.name},</p>
          <p><a href="${link}">Set a new password</a></p>
          <p>The link works once, within an hour. If you did not ask for it, you can ignore this mail.</p>
        </body>
      </html>`.text,
  });
});

export type ResetLinkState = 'open' | 'used' | 'expired';

export const findResetLink = async (token: string) => {
  const [link] = await acrossFirms(tx =>
    tx
      .select(getTableColumns(passwordResets))
      .from(passwordResets)
      // Whose account is closed has no use for it any more.
      .innerJoin(users, and(eq(users.id, passwordResets.userId), eq(users.access, 'ACTIVE')))
      .where(eq(passwordResets.tokenHash, hashToken(token))),
  );
  const state = link ? stateOf(link) : 'expired';
  return { userId: link?.userId, state };
};

const stateOf = ({ usedAt, expiresAt }: typeof passwordResets.$inferSelect): ResetLinkState => {
  if (usedAt) return 'used';
  return expiresAt > new Date() ? 'open' : 'expired';
};

/** Uses up the link and sets the password, or does neither. */
export const resetPassword = async (token: string, newPassword: string) => {
  const { userId, state } = await findResetLink(token);
  if (!userId || state !== 'open') throw linkClosed();
  await replacePassword(userId, newPassword, async tx => {
    const now = new Date();
    const isOpen = and(isNull(passwordResets.usedAt), gt(passwordResets.expiresAt, now));
    const used = await tx
      .update(passwordResets)
      .set({ usedAt: now })
      .where(and(eq(passwordResets.tokenHash, hashToken(token)), isOpen))
      .returning();
    if (used.length === 0) throw linkClosed();
  });
};

const linkClosed = () => badRequest('This link has been used or has expired.', 'LINK_CLOSED');
