// @vitest-environment node
import { createHash } from 'node:crypto';
import { createServer, type Server } from 'node:http';
import type { AddressInfo } from 'node:net';
import { text } from 'node:stream/consumers';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { startHost } from './testing/startHost.ts';

const SCREENS = 'morvela://app/index.html';

/** Google as far as the host sees it: a consent page that leads back, and an endpoint that changes codes to tokens. */
const HONEST = {
  consent: (state: string): Record<string, string> => ({ code: 'code-1', state }),
  token: { id_token: 'id-token', access_token: 'unused' } as object,
  challenge: '',
};
let provider: typeof HONEST;
let server: Server;
let origin = '';
/** What the person's browser showed in the end. */
let shown: { status: number; page: string }[] = [];

beforeEach(async () => {
  provider = { ...HONEST };
  shown = [];
  server = createServer((request, response) => {
    const url = new URL(request.url!, origin);
    if (url.pathname === '/auth') {
      provider.challenge = url.searchParams.get('code_challenge')!;
      const query = new URLSearchParams(provider.consent(url.searchParams.get('state')!));
      response.writeHead(302, { location: `${url.searchParams.get('redirect_uri')}?${query}` }).end();
      return;
    }
    void text(request).then(form =>
      response.writeHead(isOurs(form) ? 200 : 400).end(JSON.stringify(provider.token)),
    );
  });
  await new Promise<void>(resolve => server.listen(0, '127.0.0.1', resolve));
  origin = `http://127.0.0.1:${(server.address() as AddressInfo).port}`;
});
afterEach(() => void server.close());

const isOurs = (exchange: string) => {
  const form = new URLSearchParams(exchange);
  const challenge = createHash('sha256').update(form.get('code_verifier')!).digest('base64url');
  return form.get('code') === 'code-1' && challenge === provider.challenge;
};

const browse = async (address: string) => {
  const answer = await fetch(address);
  shown.push({ status: answer.status, page: await answer.text() });
};

const start = async (openExternal: (address: string) => Promise<void> = browse) => {
  const { desktop } = await startHost({
    answers: { 'net.fetch': fetch, 'shell.openExternal': openExternal },
    settings: {
      googleAuthUrl: `${origin}/auth`,
      googleTokenUrl: `${origin}/token`,
      googleClientId: 'client-1',
      googleClientSecret: 'secret-1',
    },
  });
  return {
    openedAddresses: () => desktop.argsOf('shell.openExternal').map(([address]) => new URL(String(address))),
    signIn: () => desktop.ask(SCREENS, 'auth:google-sign-in'),
    cancel: () => desktop.ask(SCREENS, 'auth:google-cancel'),
  };
};

test('consent in the browser gives the ID token, once for all who ask meanwhile', async () => {
  const { signIn, openedAddresses } = await start();
  const results = await Promise.all([signIn(), signIn()]);
  expect(results).toEqual([
    { success: true, idToken: 'id-token' },
    { success: true, idToken: 'id-token' },
  ]);
  const [address, ...others] = openedAddresses();
  expect(others).toEqual([]);
  expect(Object.fromEntries(address!.searchParams)).toMatchObject({
    client_id: 'client-1',
    scope: 'openid email profile',
    code_challenge_method: 'S256',
    prompt: 'select_account',
  });
  expect(shown).toEqual([
    { status: 200, page: expect.stringContaining('Google sign-in received') as string },
  ]);
  // Nobody listens any more.
  await expect(fetch(address!.searchParams.get('redirect_uri')!)).rejects.toThrow('fetch failed');
});

test.each<[string, Partial<typeof HONEST>, string]>([
  ['refuses', { consent: state => ({ error: 'access_denied', state }) }, 'Google sign-in was cancelled'],
  ['was forged', { consent: () => ({ code: 'code-1', state: 'guess' }) }, 'Invalid sign-in response'],
  ['brings no code', { consent: state => ({ state }) }, 'Invalid sign-in response'],
  ['has a code of another', { consent: state => ({ code: 'x', state }) }, 'Google token exchange failed'],
  ['gives no ID token', { token: { id_token: '' } }, 'Google did not return an ID token'],
])('a callback that %s signs nobody in', async (_name, behaviour, error) => {
  Object.assign(provider, behaviour);
  const { signIn } = await start();
  expect(await signIn()).toEqual({ success: false, error });
});

test('only the callback counts, and a browser that does not open is told', async () => {
  const { signIn } = await start(async address => {
    const callback = new URL(address).searchParams.get('redirect_uri')!;
    expect((await fetch(new URL('/favicon.ico', callback))).status).toBe(404);
    throw new Error('No browser is installed');
  });
  expect(await signIn()).toEqual({ success: false, error: 'No browser is installed' });
});

test('the wait ends when the person cancels or forgets it, and the next one can begin', async () => {
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
  const { signIn, cancel, openedAddresses } = await start(() => Promise.resolve());
  await cancel();
  const cancelled = signIn();
  await expect.poll(openedAddresses).toHaveLength(1);
  await cancel();
  expect(await cancelled).toEqual({ success: false, error: 'Google sign-in was cancelled' });

  const forgotten = signIn();
  await vi.waitFor(() => expect(openedAddresses()).toHaveLength(2));
  vi.advanceTimersByTime(120_000);
  expect(await forgotten).toEqual({ success: false, error: 'Google sign-in timed out' });
  vi.useRealTimers();
});
