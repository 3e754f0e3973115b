import type { InboxMessageItem, InboxMessagesPage, InboxMessagesQuery } from '@morvela/contract/inbox';
import { and, desc, eq, gte, inArray, lt, or, sql } from 'drizzle-orm';
import { inFirm } from '../database/database.ts';
import { holdsWords } from '../database/holdsWords.ts';
import { addDays, startOfDayInIndia } from '../firms/today.ts';
import type { Member } from '../http/member.ts';
import { badRequest } from '../http/refusals.ts';
import { connectedAccounts, inboxMessages } from './inboxTables.ts';
import { searchMailboxes } from './mailbox/searchMail.ts';
import { topicOf } from './messageTopic.ts';
import { channelsOf } from './unreadInbox.ts';

const PAGE_SIZE = 50;

/** Both channels in one list, the newest first. Mails that the firm sent stand in their conversations alone. */
export const listInboxMessages = async (
  member: Member,
  query: InboxMessagesQuery,
): Promise<InboxMessagesPage> => {
  const { accountId, q, dateFrom, dateTo, pageToken } = query;
  const { firmId } = member;
  const after = pageToken ? readToken(pageToken) : null;
  const inMailboxes =
    q && channelsOf(member).includes('email') ? await searchMailboxes(member, q, accountId) : [];
  return inFirm(member, async tx => {
    const rows = await tx
      .select({
        id: inboxMessages.id,
        channel: inboxMessages.channel,
        sender: inboxMessages.sender,
        subject: inboxMessages.subject,
        time: inboxMessages.sentAt,
        preview: inboxMessages.preview,
        isUnread: inboxMessages.isUnread,
        isDm: inboxMessages.isDm,
        isIgnored: inboxMessages.isIgnored,
        threadId: inboxMessages.threadId,
        direction: inboxMessages.direction,
        account: connectedAccounts.label,
      })
      .from(inboxMessages)
      .leftJoin(
        connectedAccounts,
        and(eq(connectedAccounts.firmId, firmId), eq(connectedAccounts.id, inboxMessages.accountId)),
      )
      .where(
        and(
          eq(inboxMessages.firmId, firmId),
          or(eq(inboxMessages.channel, 'whatsapp'), eq(inboxMessages.direction, 'inbound')),
          inArray(inboxMessages.channel, channelsOf(member)),
          accountId ? eq(inboxMessages.accountId, accountId) : undefined,
          dateFrom ? gte(inboxMessages.sentAt, startOfDayInIndia(dateFrom)) : undefined,
          dateTo ? lt(inboxMessages.sentAt, startOfDayInIndia(addDays(dateTo, 1))) : undefined,
          after
            ? sql`(${inboxMessages.sentAt}, ${inboxMessages.id}) < (${after.time}::timestamptz, ${after.id})`
            : undefined,
          q ? or(and(...holdsWords(sql`search_text`, q)), inArray(inboxMessages.id, inMailboxes)) : undefined,
        ),
      )
      .orderBy(desc(inboxMessages.sentAt), desc(inboxMessages.id))
      .limit(PAGE_SIZE + 1);
    const page = rows.slice(0, PAGE_SIZE).map(toItem);
    const last = rows.length > PAGE_SIZE && page.at(-1);
    return { messages: page, details: {}, ...(last && { nextPageToken: writeToken(last) }) };
  });
};

const CHANNEL_NAMES = { email: 'Email', whatsapp: 'WhatsApp' };

type ListedRow = Omit<InboxMessageItem, 'subject' | 'time' | 'unread' | 'sourceLabel'> & {
  subject: string | null;
  time: Date;
  isUnread: boolean;
  account: string | null;
};

const toItem = ({ subject, time, isUnread, account, ...row }: ListedRow): InboxMessageItem => ({
  ...row,
  ...tagOf(row, subject),
  ...(subject !== null && { subject }),
  time: time.toISOString(),
  unread: isUnread && row.direction === 'inbound',
  sourceLabel: account ?? CHANNEL_NAMES[row.channel],
});

const tagOf = ({ direction, preview }: Pick<ListedRow, 'direction' | 'preview'>, subject: string | null) => {
  const topic = direction === 'inbound' && (topicOf(subject ?? '') ?? topicOf(preview));
  return topic ? { aiTagLabel: topic.label, aiTagIntent: topic.intent } : {};
};

/** Names the last line of a page, so that new messages move nothing on the next one. */
const writeToken = ({ time, id }: InboxMessageItem) =>
  Buffer.from(JSON.stringify([time, id])).toString('base64url');

const readToken = (token: string) => {
  try {
    const [time, id] = JSON.parse(Buffer.from(token, 'base64url').toString()) as unknown[];
    if (typeof id === 'string' && typeof time === 'string' && !Number.isNaN(Date.parse(time)))
      return { time: new Date(time).toISOString(), id };
  } catch {
    // Not one of ours.
  }
  throw badRequest('The list has changed. Please load it again.');
};
