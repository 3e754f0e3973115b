import { fakeBackend } from '../testing/fakeBackend.ts'; // first
import type { InboxMessageItem } from '@morvela/contract/inbox';
import { expect, test } from 'vitest';
import { store } from '../store/store.ts';
import { decodeHtmlEntities } from './decodeHtmlEntities.ts';
import { inboxApi } from './inboxApi.ts';
import { mapInboxMessage } from './inboxMessages.ts';

test.each([
  ['Tax &amp; GST &AMP; more', 'Tax & GST & more'],
  ['&amp;lt;b&amp;gt;', '&lt;b&gt;'],
  ['&Eacute; &rupee;5 &inr;6 &euro;', 'é ₹5 ₹6 &euro;'],
  ['&#8377; &#x20B9; &#x1F600;', '₹ ₹ 😀'],
  [
    '&#xD800; &#55296; &#1114112; &#99999999999999999999;',
    '&#xD800; &#55296; &#1114112; &#99999999999999999999;',
  ],
  ['AT&T &a; &constructor; &hasOwnProperty;', 'AT&T &a; &constructor; &hasOwnProperty;'],
])('%s reads %s', (written, read) => {
  expect(decodeHtmlEntities(written)).toBe(read);
});

const item: InboxMessageItem = {
  id: 'whatsapp-1',
  channel: 'whatsapp',
  sender: 'A &amp; B',
  time: '2027-04-01T10:00:00Z',
  preview: '',
  unread: true,
  isDm: false,
  isIgnored: false,
  threadId: '',
  direction: 'inbound',
  sourceLabel: '+91 98200 11200',
};

test('a line has a tag only where there are words for it', () => {
  expect(mapInboxMessage(item)).toMatchObject({ sender: 'A & B', source: { kind: 'whatsapp' } });
  expect(mapInboxMessage({ ...item, aiTagLabel: '', aiTagIntent: 'low' })).not.toHaveProperty('aiTag');
  expect(mapInboxMessage({ ...item, aiTagLabel: 'GST', aiTagIntent: 'low' }).aiTag?.intent).toBe('success');
  expect(mapInboxMessage({ ...item, aiTagLabel: 'GST' }).aiTag?.intent).toBe('neutral');
});

const count = () => inboxApi.endpoints.getUnreadCount.select()(store.getState()).data;

test('an opened message counts as read at once, and again as unread where that was refused', async () => {
  const unread = { total: 5, byChannel: { email: 5 } };
  const { promise: refusal, resolve: refuse } = Promise.withResolvers<Response>();
  fakeBackend({
    'GET /inbox/unread-count': unread,
    'POST /inbox/messages/whatsapp-1/read': () => refusal,
  });
  const counting = store.dispatch(inboxApi.endpoints.getUnreadCount.initiate());
  await counting;
  const { markMessageAsRead } = inboxApi.endpoints;
  const marking = store.dispatch(
    markMessageAsRead.initiate({ messageId: 'whatsapp-1', channel: 'whatsapp' }),
  );
  expect(count()).toEqual({ total: 4, byChannel: { email: 5 } });
  refuse(Response.json({ message: 'No' }, { status: 403 }));
  await marking;
  expect(count()).toEqual(unread);
  counting.unsubscribe();
});
