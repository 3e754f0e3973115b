import type { TriageDecision } from '@morvela/contract/inbox';
import { and, eq, inArray } from 'drizzle-orm';
import { inFirm } from '../database/database.ts';
import type { Member } from '../http/member.ts';
import { inboxMessages } from './inboxTables.ts';
import { decideByRules } from './messageTopic.ts';
import { channelsOf } from './unreadInbox.ts';

/** Of the messages that need no task, why. */
export const findTriageDecisions = (member: Member, messageIds: string[]) =>
  inFirm(member, async tx => {
    const rows = await tx
      .select({
        id: inboxMessages.id,
        subject: inboxMessages.subject,
        preview: inboxMessages.preview,
        senderAddress: inboxMessages.senderAddress,
        triage: inboxMessages.triage,
      })
      .from(inboxMessages)
      .where(
        and(
          eq(inboxMessages.firmId, member.firmId),
          inArray(inboxMessages.id, messageIds),
          inArray(inboxMessages.channel, channelsOf(member)),
          eq(inboxMessages.direction, 'inbound'),
        ),
      );
    const decisions = rows.flatMap(
      ({ id, subject, preview, senderAddress, triage }): [string, TriageDecision][] => {
        const known = triage ?? decideByRules({ text: `${subject ?? ''}\n${preview}`, senderAddress });
        return known?.decision ? [[id, { ...known, decision: known.decision }]] : [];
      },
    );
    return Object.fromEntries(decisions);
  });

/** By a language model that has read the message. Null where it saw a task. */
export const keepTriageDecision = (firm: { firmId: string }, id: string, decision: TriageDecision | null) =>
  inFirm(firm, tx =>
    tx
      .update(inboxMessages)
      .set({ triage: decision ?? {} })
      .where(and(eq(inboxMessages.firmId, firm.firmId), eq(inboxMessages.id, id))),
  );
