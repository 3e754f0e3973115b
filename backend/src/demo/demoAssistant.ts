import { assistantChats, assistantMessages, assistantMemories } from '../assistant/assistantTables.ts';
import { findComplianceRules } from '../assistant/complianceRules.ts';
import type { Tx } from '../database/database.ts';
import { todayInIndia } from '../firms/today.ts';
import type { Demo, DemoFirm } from './demoData.ts';
import { minutesAgo } from './timeAgo.ts';

/** Questions that the rule base answers, the first of them being the title. */
type Chat = { by: string; hours: number; questions: string[] };

const SHARMA: Chat[] = [
  { by: 'anjali', hours: 3, questions: ['When is the GSTR-9 annual return due?'] },
  { by: 'anjali', hours: 29, questions: ['What does a late AOC-4 cost?', 'And MGT-7?'] },
  { by: 'anjali', hours: 210, questions: ['Until when must the tax audit report be filed?'] },
  { by: 'raghav', hours: 51, questions: ['When does a company report its auditor with ADT-1?'] },
  { by: 'raghav', hours: 190, questions: ['How often is DIR-3 KYC due now?'] },
  { by: 'meera', hours: 5, questions: ['When is GSTR-3B due?', 'What about GSTR-1?'] },
  { by: 'meera', hours: 74, questions: ['What happens if a TDS return is late?'] },
  { by: 'imran', hours: 2, questions: ['How long do we have to answer an ASMT-10?'] },
  { by: 'imran', hours: 26, questions: ['When is the next advance tax instalment due?'] },
  { by: 'divya', hours: 48, questions: ['When is LLP Form 8 due?', 'And Form 11 of an LLP?'] },
  { by: 'divya', hours: 122, questions: ['By when do we issue Form 16A?'] },
];

const BANERJEE: Chat[] = [
  { by: 'sourav', hours: 4, questions: ['When is the next advance tax instalment due?'] },
  { by: 'sourav', hours: 98, questions: ['What does a late income tax return cost?'] },
  { by: 'lakshmi', hours: 7, questions: ['By when do we issue Form 16A?'] },
  { by: 'lakshmi', hours: 75, questions: ['When is GSTR-3B due?'] },
  { by: 'arjun', hours: 23, questions: ['When is the TDS payment for this month due?'] },
  { by: 'arjun', hours: 140, questions: ['Within what time can we claim a GST refund?'] },
];

export const addDemoAssistant = async (tx: Tx, { sharma, banerjee }: Demo) => {
  for (const chat of SHARMA) await addChat(tx, sharma, chat);
  for (const chat of BANERJEE) await addChat(tx, banerjee, chat);
  await remember(
    tx,
    sharma,
    'anjali',
    'Signs the audit reports, and wants to see them two days before they are due.',
  );
  await remember(tx, sharma, 'imran', 'Does the GST returns and the replies to GST notices.');
  await remember(tx, banerjee, 'sourav', 'Looks at advance tax and at what is overdue first.');
};

const addChat = async (tx: Tx, { firmId, userIds }: DemoFirm, { by, hours, questions }: Chat) => {
  const own = { firmId, userId: userIds[by] ?? '' };
  const at = minutesAgo(hours * 60);
  const [title = ''] = questions;
  const [chat] = await tx
    .insert(assistantChats)
    .values({ ...own, id: crypto.randomUUID(), title, createdAt: at, updatedAt: at })
    .returning();
  if (!chat) throw new Error('A demo chat was not added');
  const said = questions.flatMap(question => [
    { role: 'user' as const, content: question },
    { role: 'assistant' as const, content: answerTo(question) },
  ]);
  await tx
    .insert(assistantMessages)
    .values(said.map(message => Object.assign(message, own, { chatId: chat.id, createdAt: at })));
};

const answerTo = (question: string) => {
  const [rule] = findComplianceRules(question, todayInIndia());
  if (!rule) throw new Error(`No rule answers “${question}”`);
  const { form, what, due, if_late, provision, short_ref, source_url } = rule;
  return `**${form}** is ${what}.

- Due: ${due}
- If late: ${if_late}
- Law: ${provision} ([${short_ref}](${source_url}))`;
};

const remember = (tx: Tx, { firmId, userIds }: DemoFirm, who: string, content: string) =>
  tx.insert(assistantMemories).values({ firmId, userId: userIds[who] ?? '', content });
