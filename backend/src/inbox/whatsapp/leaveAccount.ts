import { eq } from 'drizzle-orm';
import { z } from 'zod';
import { acrossFirms, type Tx } from '../../database/database.ts';
import type { Member } from '../../http/member.ts';
import { defineJob, startJob } from '../../jobs/jobs.ts';
import { unseal } from '../../secrets/sealedText.ts';
import { askWhatsApp } from './cloudInterface.ts';
import { whatsAppNumbers } from './whatsAppTable.ts';

/** Before a number is disconnected: from then on, WhatsApp shall tell us nothing more about it. */
export const stopMessages = async (tx: Tx, member: Member, accountId: string) => {
  const [number] = await tx.select().from(whatsAppNumbers).where(eq(whatsAppNumbers.accountId, accountId));
  if (!number) return;
  const { businessAccountId: wabaId, token } = number;
  await startJob(tx, member, leaveAccount, { wabaId, token });
};

export const leaveAccount = defineJob(
  'leave-whatsapp-account',
  async (_run, { wabaId, token: sealed }: { wabaId: string; token: string }) => {
    // It may have another number, or be connected again by now.
    const connected = await acrossFirms(tx =>
      tx.select().from(whatsAppNumbers).where(eq(whatsAppNumbers.businessAccountId, wabaId)).limit(1),
    );
    const token = await unseal(sealed);
    if (connected.length > 0 || !token) return;
    await askWhatsApp(`${wabaId}/subscribed_apps`, z.unknown(), { token, method: 'DELETE' });
  },
);
