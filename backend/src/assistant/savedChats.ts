import type {
  AssistantAttachment,
  SavedChat,
  SavedChatList,
  SavedChatMessages,
} from '@morvela/contract/assistant';
import { and, desc, eq, type SQL, sql } from 'drizzle-orm';
import type { PgUpdateSetSource } from 'drizzle-orm/pg-core';
import { inFirm, type Tx } from '../database/database.ts';
import { takeTurn } from '../database/takeTurn.ts';
import type { Member } from '../http/member.ts';
import { notFound } from '../http/refusals.ts';
import { assistantChats, assistantMessages } from './assistantTables.ts';
import { refuseSecondTurn } from './runningTurns.ts';

/** Who wants more of an older conversation has it on the screen. */
const REMEMBERED_MESSAGES = 60;

/** Longer than the pauses between two calls of `holdChat`. A process that has died leaves its chats so soon. */
const HELD = sql`now() + interval '10 seconds'`;

const isHeld = sql<boolean>`coalesce(${assistantChats.answeringUntil} > now(), false)`;

const LOST_ANSWER = 'This answer was interrupted before it was finished. Please ask again.';

const ownChats = ({ firmId, userId }: Member) =>
  and(eq(assistantChats.firmId, firmId), eq(assistantChats.userId, userId));

const ownChat = (member: Member, id: string) => and(ownChats(member), eq(assistantChats.id, id));

export const listChats = (member: Member, limit: number): Promise<SavedChatList> =>
  inFirm(member, async tx => {
    const rows = await tx
      .select()
      .from(assistantChats)
      .where(ownChats(member))
      .orderBy(desc(assistantChats.updatedAt), assistantChats.id)
      .limit(limit + 1);
    const chats = rows.slice(0, limit).map(toSavedChat);
    return { chats, next_before: rows.length > limit ? (chats.at(-1)?.updated_at ?? null) : null };
  });

const toSavedChat = ({ id, title, createdAt, updatedAt }: typeof assistantChats.$inferSelect): SavedChat => ({
  chat_id: id,
  title,
  created_at: createdAt.toISOString(),
  updated_at: updatedAt.toISOString(),
});

export const readChat = (member: Member, id: string): Promise<SavedChatMessages> =>
  inFirm(member, async tx => {
    // Whoever writes into the chat waits, so that a question without an answer is seen for what it is.
    const [chat] = await tx
      .select({ title: assistantChats.title, isHeld })
      .from(assistantChats)
      .where(ownChat(member, id))
      .for('update');
    if (!chat) throw notFound('This chat no longer exists.');
    // The screens ask again and again while an answer is written, and never need what the files say.
    const { role, content } = assistantMessages;
    const messages = await tx
      .select({ role, content })
      .from(assistantMessages)
      .where(isIn(member, id))
      .orderBy(assistantMessages.id);
    const settled = chat.isHeld ? messages : await settle(tx, member, id, messages);
    return {
      chat_id: id,
      title: chat.title,
      messages: settled.map(({ role, content }) => ({ role, content })),
    };
  });

type SavedMessage = typeof assistantMessages.$inferSelect;

const isIn = ({ firmId, userId }: Member, chatId: string) =>
  and(
    eq(assistantMessages.firmId, firmId),
    eq(assistantMessages.userId, userId),
    eq(assistantMessages.chatId, chatId),
  );

/** A question that nobody answers any more gets an answer that says so. */
const settle = async <Message extends Pick<SavedMessage, 'role'>>(
  tx: Tx,
  member: Member,
  chatId: string,
  messages: Message[],
): Promise<(Message | SavedMessage)[]> => {
  if (messages.at(-1)?.role !== 'user') return messages;
  return [...messages, await insertMessage(tx, member, chatId, { role: 'assistant', content: LOST_ANSWER })];
};

type NewMessage = Pick<typeof assistantMessages.$inferInsert, 'role' | 'content' | 'files'>;

const insertMessage = async (tx: Tx, { firmId, userId }: Member, chatId: string, message: NewMessage) => {
  const [added] = await tx
    .insert(assistantMessages)
    .values({ ...message, firmId, userId, chatId })
    .returning();
  if (!added) throw new Error('The message was not saved');
  return added;
};

/** Keeps the question at once, and answers what was said before it. A chat begins with its first question. */
export const saveQuestion = (
  member: Member,
  chatId: string,
  question: { content: string; files: AssistantAttachment[]; title: string; hasQuotes: boolean },
) =>
  inFirm(member, async tx => {
    const { content, files, title, hasQuotes } = question;
    const { firmId, userId } = member;
    await takeTurn(tx, firmId, `assistant ${userId}`);
    const held = await tx
      .select({ id: assistantChats.id })
      .from(assistantChats)
      .where(and(ownChats(member), isHeld));
    refuseSecondTurn(
      held.map(({ id }) => id),
      chatId,
    );
    const [chat] = await tx
      .insert(assistantChats)
      .values({ firmId, userId, id: chatId, title, hasQuotes, answeringUntil: HELD })
      .onConflictDoUpdate({
        target: [assistantChats.firmId, assistantChats.userId, assistantChats.id],
        set: {
          updatedAt: sql`now()`,
          hasQuotes: sql`${assistantChats.hasQuotes} or ${hasQuotes}`,
          answeringUntil: HELD,
        },
      })
      .returning({ hasQuotes: assistantChats.hasQuotes });
    const latest = await tx
      .select()
      .from(assistantMessages)
      .where(isIn(member, chatId))
      .orderBy(desc(assistantMessages.id))
      .limit(REMEMBERED_MESSAGES);
    const earlier = await settle(tx, member, chatId, latest.toReversed());
    await insertMessage(tx, member, chatId, { role: 'user', content, files });
    return { earlier, hasQuotes: chat?.hasQuotes ?? true };
  });

/** Keeps others from taking the question for one that nobody answers. False once the chat is gone. */
export const holdChat = (member: Member, chatId: string) =>
  inFirm(member, tx => changeChat(tx, ownChat(member, chatId), { answeringUntil: HELD }));

/** For an answer that will not come. */
export const releaseChat = (member: Member, chatId: string) =>
  inFirm(member, tx => changeChat(tx, ownChat(member, chatId), { answeringUntil: null }));

/** A chat that was deleted in between stays deleted. */
export const saveAnswer = (member: Member, chatId: string, content: string, hasQuotes: boolean) =>
  inFirm(member, async tx => {
    const changes = { updatedAt: sql`now()`, answeringUntil: null, ...(hasQuotes && { hasQuotes }) };
    const isThere = await changeChat(tx, ownChat(member, chatId), changes);
    if (isThere) await insertMessage(tx, member, chatId, { role: 'assistant', content });
  });

const changeChat = async (
  tx: Tx,
  where: SQL | undefined,
  changes: PgUpdateSetSource<typeof assistantChats>,
) => {
  const changed = await tx
    .update(assistantChats)
    .set(changes)
    .where(where)
    .returning({ id: assistantChats.id });
  return changed.length > 0;
};

export const renameChat = (member: Member, id: string, title: string) =>
  inFirm(member, async tx => {
    const isThere = await changeChat(tx, ownChat(member, id), { title });
    if (!isThere) throw notFound('This chat no longer exists.');
  });

/** What the assistant remembers stays. */
export const deleteChat = (member: Member, id: string) =>
  inFirm(member, tx => tx.delete(assistantChats).where(ownChat(member, id)));
