import type { MessageInsights } from '@morvela/contract/inbox';
import { expect, test } from 'vitest';
import { isOf } from './ConvertMessageModal.tsx';
import { cardInputs, describeAiSkip, timeRemainingCard } from './insights/insightCards.ts';
import { formatCount } from './list/formatCount.ts';
import { pendingReplies } from './reply/pendingReplies.ts';
import { summaryParts } from './viewer/EmailSummary.tsx';
import { oneLine } from './viewer/EmailThread.tsx';
import { parseSenderAddress, senderName } from './viewer/senders.ts';
import { cleanWhatsAppBody } from './whatsapp/cleanWhatsAppBody.ts';

test.each([
  ['"Asha Rao" <asha@rao.example>', 'asha@rao.example', 'Asha Rao'],
  ['<asha@rao.example>', 'asha@rao.example', '<asha@rao.example>'],
  ['asha@rao.example', 'asha@rao.example', 'asha@rao.example'],
  ['Asha (+91 98450 12345) ', '+91 98450 12345', 'Asha (+91 98450 12345)'],
  ['+91 98450-12345', '+91 98450-12345', '+91 98450-12345'],
  ['Asha (Accounts)', undefined, 'Asha (Accounts)'],
  ['12345', undefined, '12345'],
  ['', undefined, ''],
])('%s is reached at %s', (from, address, name) => {
  expect(parseSenderAddress(from)).toBe(address);
  expect(senderName(from)).toBe(name);
});

test.each([
  ['[Attached Image]', ''],
  ['[Attached Image - Caption: see\nthis ]', 'see\nthis'],
  ['[Attached Document: a - b.pdf]', ''],
  ['[Attached Document: a - b.pdf - Caption: signed]', 'signed'],
  ['[Attached Video - Caption: ]', ''],
  ['[Attached Audio]', '[Attached Audio]'],
  ['See [Attached Image]', 'See [Attached Image]'],
])('%s reads as "%s"', (body, text) => expect(cleanWhatsAppBody(body)).toBe(text));

test('a reply waits beside the server’s list until the list holds it as often as it was sent', () => {
  const sent = [
    { id: 1, body: 'Thanks' },
    { id: 2, body: 'Noted' },
    { id: 3, body: 'Thanks' },
  ];
  expect(pendingReplies([{ body: ' Thanks\n' }], sent).map(({ id }) => id)).toEqual([2, 3]);
});

test('the higher risk counts, and the task’s own day', () => {
  const insights = { risk_level: 'medium', deadline: { date: '2027-02-01' } } as unknown as MessageInsights;
  expect(cardInputs(undefined, insights)).toEqual({ risk: 'MEDIUM', dueDate: '2027-02-01' });
  expect(cardInputs({ priority: 'high', dueDate: '2027-01-20' }, insights)).toEqual({
    risk: 'HIGH',
    dueDate: '2027-01-20',
  });
  expect(cardInputs({ priority: 'low' }, insights).risk).toBe('MEDIUM');
  expect([-3, -1, 0, 1, 5].map(days => timeRemainingCard(days).label)).toEqual([
    '3 days overdue',
    '1 day overdue',
    'Due today',
    '1 day left',
    '5 days left',
  ]);
});

test('why the agent made no task', () => {
  const percents = [0.874, 1.3, -1, undefined].map(
    confidence => describeAiSkip({ decision: 'NEW_REASON', confidence }).percent,
  );
  expect(percents).toEqual([87, 100, 0, undefined]);
});

test('texts are cut and sorted as they are read', () => {
  expect([999, 1000, 1500, 12_345, 2_000_000].map(formatCount)).toEqual(['999', '1k', '1.5k', '12.3k', '2M']);
  expect(summaryParts('Refund is late.\n\n- File again\n-5 days\n* Call')).toEqual({
    leads: ['Refund is late.', '-5 days'],
    points: ['File again', 'Call'],
  });
  expect(oneLine(` a\n ${'b'.repeat(108)}`)).toBe(`a ${'b'.repeat(108)}`);
  expect(oneLine('c'.repeat(111))).toBe(`${'c'.repeat(110)}…`);
});

test.each([
  ['Asha@Rao.example ', true],
  ['+91 98450 12345', true],
  ['0012345', false],
  ['other@rao.example', false],
])('%s is the client: %s', (address, isClient) => {
  expect(isOf({ email: 'asha@rao.example', phone: '9845012345' }, address)).toBe(isClient);
});
