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
    const decisions = rows.flatMap(({ id, subject, preview, senderAddress }): [string, TriageDecision][] => {
      const decision = decideByRules({ text: `${subject ?? ''}\n${preview}`, senderAddress });
      return decision ? [[id, decision]] : [];
    });
    return Object.fromEntries(decisions);
  });
