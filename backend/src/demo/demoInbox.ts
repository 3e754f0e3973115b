import { randomUUID } from 'node:crypto';
import type { InboxChannel } from '@morvela/contract/inbox';
import type { Tx } from '../database/database.ts';
import { inboxMessages } from '../inbox/inboxTables.ts';
import type { Demo } from './demoData.ts';
import { minutesAgo } from './timeAgo.ts';

/** A message without a subject came by WhatsApp. */
type Message = { minutes: number; sender: string; subject?: string; body: string };

const SHARMA: Message[] = [
  {
    minutes: 25,
    sender: 'accounts@kaverispices.example',
    subject: 'Purchase register for last month',
    body: 'Dear Madam,\n\nour purchase register is ready. Two invoices are still on their way; shall we send it now or wait for them?\n\nRegards,\nAccounts, Kaveri Spices',
  },
  {
    minutes: 170,
    sender: 'office@ganeshtextiles.example',
    subject: 'Difference in input tax credit',
    body: 'Hello,\n\nthe portal shows less input tax credit than our books, by Rs 48,200. What do you need from us to find the reason?\n\nShree Ganesh Textiles',
  },
  { minutes: 55, sender: 'Dr. Sunita Menon', body: 'Good morning! Has my refund been processed?' },
  {
    minutes: 420,
    sender: 'Deccan Precision Tools',
    body: 'The new director has signed. Can you file the form today?',
  },
];

const BANERJEE: Message[] = [
  {
    minutes: 80,
    sender: 'finance@hooghlyjute.example',
    subject: 'Advance tax',
    body: 'Dear Sir,\n\nplease tell us the amount of the next instalment by tomorrow noon, so that the bank can pay it in time.\n\nHooghly Jute Works',
  },
  {
    minutes: 200,
    sender: 'Ananya Chatterjee',
    body: 'I have changed my job in between. Do you need both Forms 16?',
  },
];

export const addDemoInbox = (tx: Tx, { sharma, banerjee }: Demo) =>
  tx
    .insert(inboxMessages)
    .values([...SHARMA.map(rowOf(sharma.firmId)), ...BANERJEE.map(rowOf(banerjee.firmId))]);

const rowOf =
  (firmId: string) =>
  ({ minutes, body, ...message }: Message) => ({
    ...message,
    ...demoMessage(firmId, message.subject ? 'email' : 'whatsapp', body),
    sentAt: minutesAgo(minutes),
  });

export const demoMessage = (firmId: string, channel: InboxChannel, body: string) => ({
  firmId,
  // The id of a mail begins with its account.
  id: `${channel === 'email' ? `gmail-${firmId}` : 'whatsapp'}-${randomUUID()}`,
  channel,
  threadId: randomUUID(),
  preview: body.slice(0, 120).replaceAll(/\s+/g, ' '),
  body,
});
