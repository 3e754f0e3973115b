import { inFirm } from '../database/database.ts';
import type { Member } from '../http/member.ts';
import { notFound } from '../http/refusals.ts';
import { isMessageFor } from './findMessage.ts';
import { inboxMessages } from './inboxTables.ts';

/** No task is wanted for an ignored message. */
export const setMessageIgnored = (member: Member, id: string, isIgnored: boolean) =>
  inFirm(member, async tx => {
    const changed = await tx
      .update(inboxMessages)
      .set({ isIgnored })
      .where(isMessageFor(member, id))
      .returning({ id: inboxMessages.id });
    if (changed.length === 0) throw notFound('This message is no longer in the inbox.');
  });
