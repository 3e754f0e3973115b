import type { HuddleSummary } from '@morvela/contract/huddles';
import { messageNotice } from '../chat/messageNotices.ts';
import { chatMessages, chatParticipants, chatThreads } from '../chat/chatTables.ts';
import type { Tx } from '../database/database.ts';
import { huddles } from '../huddles/huddleTable.ts';
import { huddleSegments } from '../transcripts/segmentTable.ts';
import { notifications } from '../notifications/notificationTable.ts';
import type { Demo, DemoFirm } from './demoData.ts';
import { DEMO_FIRMS } from './demoPeople.ts';
import { minutesAgo } from './timeAgo.ts';

/** What is left of a recorded call: who said what, at which second, and the summary. */
type CallNotes = { said: [person: string, second: number, text: string][]; summary: HuddleSummary };

type Chat = {
  /** The second one reads the last message, or has not read it yet. */
  from: string;
  to: string;
  /** Minutes ago and text, the oldest first. A text that begins with ">" is an answer. */
  messages: [minutes: number, text: string][];
  unread?: number;
  call?: { minutes: number; seconds: number; isMissed?: boolean; notes?: CallNotes };
};

const SHARMA: Chat[] = [
  {
    from: 'meera',
    to: 'anjali',
    messages: [
      [190, '> Has Shree Ganesh Textiles sent the purchase register?'],
      [48, 'It came this morning. Two of their suppliers have not filed GSTR-1 yet.'],
      [46, 'I will hold back that input credit unless you see it differently.'],
    ],
    unread: 2,
  },
  {
    from: 'imran',
    to: 'anjali',
    messages: [
      [160, '> Has anybody answered the TDS notice yet?'],
      [131, 'I tried to call you about the TDS notice. The reply is due on Friday.'],
    ],
    unread: 1,
    call: { minutes: 134, seconds: 60, isMissed: true },
  },
  {
    from: 'anjali',
    to: 'raghav',
    messages: [
      [1510, '> The audit file is ready for your signature.'],
      [1490, 'Signed. Please upload it with the UDIN today.'],
    ],
    call: {
      minutes: 1506,
      seconds: 845,
      notes: {
        said: [
          ['anjali', 2, 'Raghav, the audit file of Kaveri Spices is complete but for your signature.'],
          ['raghav', 9, 'I read the draft last night. The note on related parties has to name the lease.'],
          ['anjali', 17, 'Then I will add it now, and send you the final version within the hour.'],
          ['raghav', 24, 'Good. I sign today, and we upload it with the UDIN tomorrow.'],
        ],
        summary: {
          summary:
            'The audit file of Kaveri Spices is ready once the note on related parties names the lease.',
          decisions: ['The report is signed today.'],
          actionItems: [
            { text: 'Add the lease to the note on related parties', ownerUserId: null, due: null },
            { text: 'Upload the signed report with its UDIN', ownerUserId: null, due: null },
          ],
        },
      },
    },
  },
  {
    from: 'meera',
    to: 'imran',
    messages: [
      [75, 'Please match the e-way bills against the sales before you file.'],
      [70, '> Doing it now. Three are missing so far.'],
      [22, 'Which ones? I can ask the client.'],
    ],
    unread: 1,
  },
  {
    from: 'imran',
    to: 'karthik',
    messages: [
      [260, 'Can you scan the challans on my desk?'],
      [240, '> All 14 are with the task now.'],
      [31, 'Thank you! One page is cut off, the one of March.'],
    ],
    unread: 1,
  },
];

const BANERJEE: Chat[] = [
  {
    from: 'lakshmi',
    to: 'sourav',
    messages: [
      [300, '> Are we on time with the advance tax instalments?'],
      [64, 'Eleven of twelve are paid. The last client confirms by the evening.'],
    ],
    unread: 1,
  },
  { from: 'arjun', to: 'lakshmi', messages: [[95, 'Form 16A is ready for review.']], unread: 1 },
];

export const addDemoChats = async (tx: Tx, { sharma, banerjee }: Demo) => {
  for (const chat of SHARMA) await addChat(tx, sharma, chat);
  for (const chat of BANERJEE) await addChat(tx, banerjee, chat);
};

const addChat = async (tx: Tx, { firmId, userIds }: DemoFirm, chat: Chat) => {
  const [from = '', to = ''] = [userIds[chat.from], userIds[chat.to]];
  const [latest, text] = chat.messages.at(-1) ?? [0, ''];
  const updatedAt = minutesAgo(latest);
  const [thread] = await tx.insert(chatThreads).values({ firmId, updatedAt }).returning();
  if (!thread) throw new Error('A demo chat was not added');
  const inThread = { firmId, threadId: thread.id };
  await tx.insert(chatParticipants).values([
    { ...inThread, userId: from, otherUserId: to },
    { ...inThread, userId: to, otherUserId: from, unreadCount: chat.unread ?? 0 },
  ]);
  await tx.insert(chatMessages).values(
    chat.messages.map(([minutes, body]) => ({
      ...inThread,
      senderUserId: body.startsWith('> ') ? to : from,
      body: body.replace(/^> /, ''),
      createdAt: minutesAgo(minutes),
    })),
  );
  if (chat.unread) {
    const notice = messageNotice(nameOf(chat.from), { threadId: thread.id, body: text });
    await tx.insert(notifications).values({ ...notice, firmId, userId: to, createdAt: updatedAt });
  }
  if (!chat.call) return;
  const [huddle] = await tx
    .insert(huddles)
    .values({ ...inThread, ...toHuddleRow(chat.call, from, to) })
    .returning();
  const said = chat.call.notes?.said ?? [];
  if (huddle && said.length > 0)
    await tx.insert(huddleSegments).values(
      said.map(([person, second, text], idx) => ({
        firmId,
        huddleId: huddle.id,
        idx,
        userId: userIds[person] ?? '',
        startMs: second * 1000,
        text,
      })),
    );
};

const toHuddleRow = (call: NonNullable<Chat['call']>, from: string, to: string) => {
  const startedAt = minutesAgo(call.minutes);
  return {
    startedByUserId: from,
    participantIds: call.isMissed ? [from] : [from, to],
    presentIds: [],
    startedAt,
    answeredAt: call.isMissed ? null : startedAt,
    endedAt: new Date(startedAt.getTime() + call.seconds * 1000),
    endedByUserId: from,
    endReason: call.isMissed ? 'no_answer' : null,
    ...(call.notes && {
      isRecorded: true,
      transcriptStatus: 'READY' as const,
      summaryStatus: 'READY' as const,
      summary: call.notes.summary,
    }),
  };
};

const nameOf = (key: string) =>
  DEMO_FIRMS.flatMap(firm => firm.people).find(person => person.key === key)?.name ?? '';
