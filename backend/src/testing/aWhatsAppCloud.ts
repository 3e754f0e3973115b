import { createHmac, randomInt } from 'node:crypto';
import { createServer } from 'node:http';
import type { AddressInfo } from 'node:net';
import { ownAddress, setOwnAddress } from '../http/origins.ts';
import { settings } from '../settings.ts';
import type { TestPerson } from './aFirm.ts';
import { testBackend } from './testBackend.ts';

type Asked = { method: string; path: string; token: string | undefined; body: string };
type Answer = { status?: number; body: object | Buffer };

const PATH = '/api/integrations/whatsapp';
const digits = () => String(randomInt(1e12, 9e12));

/** Stands in for WhatsApp's cloud interface, with an account of one number. `refuse` says no to a path from then on. */
export const aWhatsAppCloud = async () => {
  const { address } = await testBackend();
  const account = { wabaId: digits(), phoneNumberId: digits(), number: `9198${String(randomInt(1e7, 9e7))}` };
  const asked: Asked[] = [];
  const refusals = new Map<string, number>();
  const files = new Map<string, Buffer>();

  const answerTo = (path: string): Answer => {
    const code = refusals.get(path);
    if (code) return { status: 400, body: { error: { code, message: 'No' } } };
    const [, place = '', rest] = path.split('/');
    if (place === 'files') return { body: files.get(rest ?? '') ?? Buffer.alloc(0) };
    if (files.has(place)) return { body: { url: `${settings.whatsApp.url}/files/${place}` } };
    if (place === 'oauth') return { body: { access_token: 'the-business-token' } };
    if (rest === 'phone_numbers')
      return { body: { data: [{ id: account.phoneNumberId, display_phone_number: account.number }] } };
    if (rest === 'media') return { body: { id: '777' } };
    if (rest === 'messages')
      return { body: { messages: [{ id: `wamid.${asked.length}.${account.phoneNumberId}=` }] } };
    return { body: { success: true } };
  };
  const server = createServer((request, response) => {
    let body = '';
    request.setEncoding('latin1').on('data', (part: string) => (body += part));
    request.on('end', () => {
      const path = new URL(request.url ?? '', 'http://cloud').pathname;
      asked.push({ method: request.method ?? '', path, token: request.headers.authorization, body });
      const { status = 200, body: answer } = answerTo(path);
      response.writeHead(status).end(Buffer.isBuffer(answer) ? answer : JSON.stringify(answer));
    });
  });
  await new Promise<void>(resolve => server.listen(0, '127.0.0.1', resolve));
  const before = { whatsApp: settings.whatsApp, address: ownAddress() };
  settings.whatsApp = {
    appId: '1234',
    appSecret: 'app-secret',
    signUpConfig: '5678',
    verifyToken: 'agreed',
    url: `http://127.0.0.1:${(server.address() as AddressInfo).port}`,
  };
  setOwnAddress('https://morvela.example');

  /** Sends a webhook and answers the status. */
  const send = async (payload: object, secret = 'app-secret') => {
    const body = JSON.stringify(payload);
    const signature = `sha256=${createHmac('sha256', secret).update(body).digest('hex')}`;
    const headers = { 'content-type': 'application/json', 'x-hub-signature-256': signature };
    return (await fetch(`${address}${PATH}/webhook`, { method: 'POST', headers, body })).status;
  };
  const eventOf = (value: object, field = 'messages') => {
    const metadata = { phone_number_id: account.phoneNumberId, display_phone_number: account.number };
    return { entry: [{ id: account.wabaId, changes: [{ field, value: { metadata, ...value } }] }] };
  };
  return {
    account,
    asked,
    /** The bodies of all messages that were sent, with the ids that they got. */
    sent: () =>
      asked.flatMap(({ path, body }, index) =>
        path.endsWith('/messages')
          ? [{ ...(JSON.parse(body) as object), id: `wamid.${index + 1}.${account.phoneNumberId}=` }]
          : [],
      ),
    files,
    refuse: (path: string, code: number) => refusals.set(path, code),
    send,
    eventOf,
    tell: (value: object, field?: string) => send(eventOf(value, field)),
    /** What the page does once somebody has signed up there. Answers the address that it ends on. */
    signUp: async (person: TestPerson, result: Record<string, string> = {}) => {
      const { data } = await person.get<{ url: string }>('/integrations/whatsapp/connect-url');
      const { searchParams } = new URL(data.url);
      for (const [name, value] of Object.entries({ waba_id: account.wabaId, code: 'the-code', ...result }))
        searchParams.set(name, value);
      const ended = await fetch(`${address}${PATH}/signup/finish?${searchParams.toString()}`, {
        redirect: 'manual',
      });
      return new URL(ended.headers.get('location') ?? '');
    },
    stop: () => {
      settings.whatsApp = before.whatsApp;
      setOwnAddress(before.address);
      server.close();
    },
  };
};
