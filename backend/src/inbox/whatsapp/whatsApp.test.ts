import type { InboxMessageBody, InboxMessagesPage, WhatsAppThreadMessage } from '@morvela/contract/inbox';
import type { ConnectedAccount } from '@morvela/contract/integrations';
import { eq } from 'drizzle-orm';
import { afterEach, beforeEach, expect, onTestFinished, test, vi } from 'vitest';
import { patience } from '../../../../scripts/lib/patience.ts';
import { clients } from '../../clients/clientTable.ts';
import { inFirm } from '../../database/database.ts';
import { settings } from '../../settings.ts';
import { aFirm, type TestPerson } from '../../testing/aFirm.ts';
import { aWhatsAppCloud } from '../../testing/aWhatsAppCloud.ts';
import { testBackend } from '../../testing/testBackend.ts';
import { whatsAppNumbers } from './whatsAppTable.ts';

let cloud: Awaited<ReturnType<typeof aWhatsAppCloud>>;
beforeEach(async () => {
  cloud = await aWhatsAppCloud();
});
afterEach(() => cloud.stop());

const waits = { timeout: patience(30_000) };
const COMPLETE = '/integrations/whatsapp/embedded-signup/complete';

const aConnectedPerson = async () => {
  const person = await (await aFirm()).person();
  await cloud.signUp(person);
  const answer = await person.post(COMPLETE, { wabaId: cloud.account.wabaId, code: 'the-code' });
  expect(answer).toMatchObject({ status: 200 });
  return person;
};

const CLIENT = '919811122233';
let lastId = 0;
const message = (content: object, more: object = {}) => ({
  from: CLIENT,
  id: `wamid.${++lastId}${cloud.account.phoneNumberId}==`,
  timestamp: String(Math.floor(Date.now() / 1000)),
  type: Object.keys(content)[0],
  ...content,
  ...more,
});
const text = (body: string, more?: object) => message({ text: { body } }, more);

const list = async (person: TestPerson) =>
  (await person.get<InboxMessagesPage>('/inbox/messages')).data.messages;
const pathOf = (id = '', rest = '') => `/inbox/messages/${encodeURIComponent(id)}${rest}`;
const conversation = async (person: TestPerson): Promise<WhatsAppThreadMessage[]> => {
  const [newest] = await list(person);
  return (await person.get<InboxMessageBody>(pathOf(newest?.id))).data.threadMessages ?? [];
};

test('only an account that the same person has signed up with is connected, and once', async () => {
  const firm = await aFirm();
  const [person, colleague] = [await firm.person(), await firm.person()];
  const body = { wabaId: cloud.account.wabaId, code: 'the-code' };
  expect((await person.post(COMPLETE, body)).status).toBe(400);

  const end = await cloud.signUp(person);
  expect(`${end.origin}${end.pathname}`).toBe(
    (await person.get('/integrations/whatsapp/connect-url')).data.redirectUri,
  );
  expect(Object.fromEntries(end.searchParams)).toEqual({ waba_id: cloud.account.wabaId, code: 'the-code' });
  expect((await colleague.post(COMPLETE, body)).status).toBe(400);
  const answers = await Promise.all([person.post(COMPLETE, body), person.post(COMPLETE, body)]);
  const label = `+91 ${cloud.account.number.slice(2, 7)} ${cloud.account.number.slice(7)}`;
  expect(answers.map(({ data }) => data)).toEqual([{ label }, { label }]);
  expect((await person.get('/integrations')).data).toMatchObject([{ provider: 'whatsapp', label }]);

  const [kept] = await inFirm(firm, tx => tx.select().from(whatsAppNumbers));
  expect(kept?.token).not.toContain('the-business-token');
  const history = {
    path: `/${cloud.account.phoneNumberId}/smb_app_data`,
    token: 'Bearer the-business-token',
  };
  await vi.waitFor(() => expect(cloud.asked).toContainEqual(expect.objectContaining(history)), waits);

  const stranger = await (await aFirm()).person();
  await cloud.signUp(stranger);
  expect((await stranger.post(COMPLETE, body)).message).toMatch(/connected to another firm/);
});

test('the sign-up page opens for a sign-up that has begun, and a server without settings names them', async () => {
  const person = await (await aFirm()).person();
  const { data } = await person.get<{ url: string }>('/integrations/whatsapp/connect-url');
  const { address } = await testBackend();
  const open = async (url: string) => (await fetch(url.replace('https://morvela.example', address))).text();
  expect(await open(data.url)).toContain('Continue with Facebook');
  expect(await open(`${data.url}x`)).not.toContain('connect.facebook.net');
  expect((await cloud.signUp(person, { error: 'cancelled' })).search).toBe('?error=cancelled');

  settings.whatsApp = { ...settings.whatsApp, appSecret: null };
  expect(await person.get('/integrations/whatsapp/connect-url')).toMatchObject({
    status: 400,
    message: expect.stringMatching(/has to set: MORVELA_WHATSAPP_APP_SECRET\.$/),
  });
});

test('a webhook counts with a valid signature alone, and once', async () => {
  const person = await aConnectedPerson();
  const { address } = await testBackend();
  const verify = async (token: string) => {
    const query = new URLSearchParams({
      'hub.mode': 'subscribe',
      'hub.verify_token': token,
      'hub.challenge': '42',
    });
    return (await fetch(`${address}/api/integrations/whatsapp/webhook?${query.toString()}`)).text();
  };
  expect([await verify('agreed'), await verify('guessed')]).toEqual([
    '42',
    expect.stringContaining('message'),
  ]);

  const event = cloud.eventOf({ messages: [text('Is my refund there?')] });
  expect(await cloud.send(event, 'another-secret')).toBe(403);
  settings.whatsApp = { ...settings.whatsApp, appSecret: null };
  expect(await cloud.send(event, '')).toBe(403);
  settings.whatsApp = { ...settings.whatsApp, appSecret: 'app-secret' };
  expect(await list(person)).toEqual([]);
  expect(await Promise.all([cloud.send(event), cloud.send(event)])).toEqual([200, 200]);
  expect(await list(person)).toMatchObject([{ preview: 'Is my refund there?', unread: true }]);
  expect((await person.get('/inbox/unread-count')).data.total).toBe(1);
});

test('what clients send stands in one conversation each, under the name of the client with that number', async () => {
  const person = await aConnectedPerson();
  await inFirm(person, tx =>
    tx.insert(clients).values({ firmId: person.firmId, name: 'Kaveri Spices', phone: CLIENT.slice(2) }),
  );
  const [photo, note] = ['900001', '900002'];
  cloud.files.set(photo, Buffer.from([0xff, 0xd8, 0, 10]));
  cloud.refuse(`/${note}`, 100);
  const elsewhere = `${settings.whatsApp.url}/trap`;
  const contacts = [
    { wa_id: CLIENT, profile: { name: 'Kavi' } },
    { wa_id: '4915112345678', profile: { name: 'Jonas' } },
  ];
  const messages = [
    text('Here it is'),
    message({ image: { id: photo, mime_type: 'image/jpeg', caption: 'The challan', url: elsewhere } }),
    message({ audio: { id: note, mime_type: 'audio/ogg; codecs=opus', voice: true } }),
    message({ location: { latitude: 12.97, longitude: 77.59, name: 'Our office' } }),
    message({ reaction: { emoji: '👍' } }),
    { id: 'broken' },
    message({ poll: {} }),
  ].map((sent, index) => Object.assign(sent, { timestamp: 1_800_000_000 + index }));
  await cloud.tell({ contacts, messages });
  await cloud.tell({
    contacts,
    messages: [text('Guten Tag', { from: '4915112345678', timestamp: 1_700_000_000 })],
  });

  expect((await list(person)).map(({ sender }) => sender)).toEqual([
    ...Array(6).fill('Kaveri Spices'),
    '~Jonas',
  ]);
  const shown = await conversation(person);
  expect(shown.map(({ body }) => body)).toEqual([
    'Here it is',
    'The challan',
    '',
    'Our office\nhttps://maps.google.com/?q=12.97,77.59',
    '👍',
    expect.stringContaining('only be seen in the WhatsApp app'),
  ]);
  expect([shown[1]?.media, shown[2]?.media]).toMatchObject([
    [{ filename: 'Photo.jpg', mimeType: 'image/jpeg' }],
    [{ filename: 'Voice message.ogg', mimeType: 'audio/ogg' }],
  ]);
  const open = (index: number) =>
    person.get(pathOf(shown[index]?.id, `/attachments/${shown[index]?.media?.[0]?.mediaId}`));
  expect(await open(1)).toMatchObject({ status: 200, data: expect.stringContaining('\0\n') });
  expect(await open(2)).toMatchObject({ status: 404, message: expect.stringContaining('WhatsApp') });
  expect(cloud.asked.map(({ path }) => path)).not.toContain('/trap');
});

test('what was written on the phone, before and after connecting, belongs to the conversation', async () => {
  const person = await aConnectedPerson();
  const placeholder = message(
    { media_placeholder: {} },
    { from: cloud.account.number, timestamp: 1_800_000_001 },
  );
  const messages = [text('Any news?', { timestamp: 1_800_000_000 }), placeholder];
  await cloud.tell({ history: [{ threads: [{ id: CLIENT, messages }] }] }, 'history');
  cloud.files.set('900003', Buffer.from('%PDF'));
  const document = { id: '900003', mime_type: 'application/pdf', filename: 'Form 16.pdf' };
  await cloud.tell({ messages: [{ ...placeholder, type: 'document', document }] }, 'history');
  const answer = text('Yes, all is well', {
    from: cloud.account.number,
    to: `+${CLIENT}`,
    timestamp: 1_800_000_002,
  });
  await cloud.tell({ message_echoes: [answer] }, 'smb_message_echoes');

  expect(await conversation(person)).toMatchObject([
    { direction: 'inbound', body: 'Any news?' },
    { direction: 'outbound', body: '', media: [{ filename: 'Form 16.pdf' }] },
    { direction: 'outbound', body: 'Yes, all is well' },
  ]);
  expect((await person.get('/inbox/unread-count')).data.total).toBe(0);

  const first = text('Your return is filed', {
    from: cloud.account.number,
    to: '919800000001',
    timestamp: 1_800_000_003,
  });
  await cloud.tell({ message_echoes: [first] }, 'smb_message_echoes');
  expect((await list(person))[0]).toMatchObject({ sender: '+91 9800000001', direction: 'outbound' });
});

test('texts and files are sent to the client, and a refusal says why', async () => {
  const person = await aConnectedPerson();
  await cloud.tell({ messages: [text('Which form?')] });
  const [{ id } = { id: '' }] = await list(person);
  const reply = (body: unknown) => person.post(pathOf(id, '/reply'), body);

  expect((await reply({ body: 'Form 26AS' })).status).toBe(200);
  const form = new FormData();
  form.append('body', 'An example');
  form.append('file', new File(['%PDF'], 'example.pdf', { type: 'application/pdf' }));
  expect((await reply(form)).status).toBe(200);
  expect(cloud.sent()).toMatchObject([
    { to: CLIENT, type: 'text', text: { body: 'Form 26AS' } },
    { to: CLIENT, type: 'document', document: { id: '777', filename: 'example.pdf', caption: 'An example' } },
  ]);

  expect((await list(person)).map(({ sender }) => sender)).toEqual(Array(3).fill('+91 9811122233'));

  const [, first] = await conversation(person);
  const errors = [{ code: 131026 }];
  await cloud.tell({ statuses: [{ id: first?.id.slice('whatsapp-'.length), status: 'failed', errors }] });
  expect((await conversation(person))[1]).toMatchObject({ failure: expect.stringMatching(/cannot receive/) });

  const path = `/${cloud.account.phoneNumberId}/messages`;
  cloud.refuse(path, 131047);
  expect(await reply({ body: 'Are you there?' })).toMatchObject({
    status: 400,
    message: expect.stringMatching(/more than 24 hours ago/),
  });
  cloud.refuse(path, 190);
  expect((await reply({ body: 'Hello?' })).message).toMatch(/connect it again/);
  expect((await person.get<ConnectedAccount[]>('/integrations')).data[0]?.status).not.toBe('active');
  expect(await conversation(person)).toHaveLength(3);
});

test('a day after the client wrote, WhatsApp refuses a moment later, and the text is not shown as sent', async () => {
  const person = await aConnectedPerson();
  await cloud.tell({
    messages: [text('Which form?', { timestamp: Math.floor(Date.now() / 1000) - 90_000 })],
  });
  const [{ id } = { id: '' }] = await list(person);
  // The reply waits for a few seconds, which a busy machine needs for less.
  vi.useFakeTimers({ toFake: ['Date'] });
  onTestFinished(() => void vi.useRealTimers());
  const replying = person.post(pathOf(id, '/reply'), { body: 'Form 26AS' });
  await vi.waitFor(() => expect(cloud.sent()).toHaveLength(1), waits);
  const errors = [{ code: 131047 }];
  await cloud.tell({ statuses: [{ id: cloud.sent()[0]?.id, status: 'failed', errors }] });
  expect(await replying).toMatchObject({ status: 400, message: expect.stringMatching(/24 hours/) });
  expect(await conversation(person)).toHaveLength(1);
});

test('a number that is connected again goes on with its conversations', async () => {
  const person = await aConnectedPerson();
  await cloud.tell({ messages: [text('Before')] });
  const [account] = (await person.get<ConnectedAccount[]>('/integrations')).data;
  const update = { event: 'PARTNER_REMOVED', waba_info: { waba_id: cloud.account.wabaId } };
  await cloud.tell(update, 'account_update');
  expect((await person.get('/integrations')).data).toMatchObject([{ status: 'expired' }]);
  await person.delete(`/integrations/${account?.id}`);
  const farewell = { method: 'DELETE', path: `/${cloud.account.wabaId}/subscribed_apps` };
  await vi.waitFor(() => expect(cloud.asked).toContainEqual(expect.objectContaining(farewell)), waits);
  await cloud.tell({ messages: [text('In between')] });
  Object.assign(cloud.account, {
    wabaId: `${cloud.account.wabaId}1`,
    phoneNumberId: `${cloud.account.phoneNumberId}1`,
  });
  await cloud.signUp(person);
  await person.post(COMPLETE, { wabaId: cloud.account.wabaId, code: 'another-code' });
  await cloud.tell({ messages: [text('After')] });
  expect((await conversation(person)).map(({ body }) => body)).toEqual(['Before', 'After']);
  await inFirm(person, async tx => {
    const kept = await tx.select().from(whatsAppNumbers).where(eq(whatsAppNumbers.firmId, person.firmId));
    expect(kept).toHaveLength(1);
  });
});
