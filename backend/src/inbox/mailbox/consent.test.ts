import { once } from 'node:events';
import { createServer, type IncomingMessage, type ServerResponse } from 'node:http';
import type { AddressInfo } from 'node:net';
import { text } from 'node:stream/consumers';
import type { ConsentUrl } from '@morvela/contract/integrations';
import { expect, onTestFinished, test } from 'vitest';
import { settings } from '../../settings.ts';
import { aFirm, type TestPerson } from '../../testing/aFirm.ts';

/** A provider that hears what is asked and gives no key. */
const aProvider = async () => {
  const asked: URLSearchParams[] = [];
  const refuse = async (request: IncomingMessage, response: ServerResponse) => {
    asked.push(new URLSearchParams(await text(request)));
    response.writeHead(400, { 'content-type': 'application/json' }).end('{"error":"invalid_grant"}');
  };
  const server = createServer((request, response) => void refuse(request, response));
  await once(server.listen(0, '127.0.0.1'), 'listening');
  const usual = settings.mailboxes.gmail;
  onTestFinished(() => {
    settings.mailboxes.gmail = usual;
    server.close();
  });
  const tokenUrl = `http://127.0.0.1:${(server.address() as AddressInfo).port}/`;
  const signIn = { ...usual.signIn!, tokenUrl, clientId: 'morvela', clientSecret: 'secret' };
  settings.mailboxes.gmail = { ...usual, signIn };
  return { asked };
};

test('the way back from the provider is open once, to the person who went there', async () => {
  const firm = await aFirm();
  const [person, colleague] = [await firm.person(), await firm.person()];
  const { asked } = await aProvider();
  const returnTo = 'http://127.0.0.1:42813/oauth/callback';
  const start = (redirect: string) =>
    person.get<ConsentUrl>(`/integrations/gmail/oauth-url?redirect_uri=${encodeURIComponent(redirect)}`);
  expect((await start('https://elsewhere.example/')).status).toBe(400);
  const comeBack = async (who: TestPerson) => {
    const state = new URL((await start(returnTo)).data.url).searchParams.get('state');
    const body = { callbackUrl: `${returnTo}?code=the-code&state=${state}` };
    return [
      await who.post('/integrations/gmail/oauth-callback', body),
      await who.post('/integrations/gmail/oauth-callback', body),
    ].map(({ message }) => message);
  };
  const expired = expect.stringMatching(/has expired/);
  expect(await comeBack(colleague)).toEqual([expired, expired]);
  expect(asked).toEqual([]);
  expect(await comeBack(person)).toEqual([expect.stringMatching(/did not give lasting access/), expired]);
  expect(asked.map(form => [form.get('code'), form.get('redirect_uri')])).toEqual([['the-code', returnTo]]);
  expect((await person.get('/integrations')).data).toEqual([]);
});
