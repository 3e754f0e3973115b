import { createHash, createSign, generateKeyPairSync, X509Certificate } from 'node:crypto';
import { createServer, type IncomingMessage, type ServerResponse } from 'node:http';
import { createServer as createSecureServer } from 'node:https';
import type { AddressInfo } from 'node:net';
import { text } from 'node:stream/consumers';
import { generate } from 'selfsigned';

const accountKey = generateKeyPairSync('rsa', { modulusLength: 2048 });

const encode = (part: object) => Buffer.from(JSON.stringify(part)).toString('base64url');

/** An ID token as Google would sign it for our application. */
const idTokenOf = (email: string) => {
  const now = Math.floor(Date.now() / 1000);
  const claims = {
    iss: 'https://accounts.google.com',
    aud: process.env.MORVELA_GOOGLE_CLIENT_ID,
    sub: 'google-1',
    email,
    email_verified: true,
    iat: now,
    exp: now + 3600,
  };
  const content = `${encode({ alg: 'RS256', kid: 'key-1' })}.${encode(claims)}`;
  return `${content}.${createSign('RSA-SHA256').update(content).sign(accountKey.privateKey, 'base64url')}`;
};

/** Asks for consent, and leads back to where the application wants it with a code for `email`. */
const consentPage = (url: URL, email: string) => {
  const redirect = new URL(url.searchParams.get('redirect_uri')!);
  const state = url.searchParams.get('state') ?? 'state-1';
  const answer = (query: Record<string, string>) =>
    `/decide?to=${encodeURIComponent(`${redirect}?${new URLSearchParams({ ...query, state })}`)}`;
  return `<a href="${answer({ code: `code of ${email}` })}">Continue as ${email}</a>
    <a href="${answer({ error: 'access_denied' })}">Cancel</a>`;
};

/** A provider of accounts on this machine: Google for sign-in, and any other for mailboxes. */
export const startProvider = async (email: string) => {
  const requested: string[] = [];
  const answer = async (request: IncomingMessage, response: ServerResponse) => {
    const url = new URL(request.url!, 'http://127.0.0.1');
    requested.push(url.pathname);
    if (url.pathname === '/certs') {
      const key = { ...accountKey.publicKey.export({ format: 'jwk' }), kid: 'key-1', alg: 'RS256' };
      response.end(JSON.stringify({ keys: [key] }));
    } else if (url.pathname === '/token') {
      const form = new URLSearchParams(await text(request));
      const isKnown = form.get('code') === `code of ${email}` && form.has('code_verifier');
      response.writeHead(isKnown ? 200 : 400).end(JSON.stringify({ id_token: idTokenOf(email) }));
    } else if (url.pathname === '/decide') {
      response.writeHead(302, { location: url.searchParams.get('to')! }).end();
    } else if (url.pathname === '/consent') {
      response.setHeader('content-type', 'text/html').end(consentPage(url, email));
    } else {
      response.writeHead(404).end();
    }
  };
  const google = createServer((...exchange) => void answer(...exchange));
  const { private: key, cert } = await generate([{ name: 'commonName', value: 'localhost' }]);
  const mailboxes = createSecureServer({ key, cert }, (...exchange) => void answer(...exchange));
  const googlePort = Number(new URL(process.env.MORVELA_GOOGLE_AUTH_URL!).port);
  await new Promise<void>(resolve => google.listen(googlePort, '127.0.0.1', resolve));
  await new Promise<void>(resolve => mailboxes.listen(0, '127.0.0.1', resolve));

  const publicKey = new X509Certificate(cert).publicKey.export({ type: 'spki', format: 'der' });
  const origin = `https://localhost:${(mailboxes.address() as AddressInfo).port}`;
  return {
    /** Of the mailboxes' side, which belongs to the secure web. */
    origin,
    consent: (redirectUri: string) => `${origin}/consent?redirect_uri=${encodeURIComponent(redirectUri)}`,
    /** With this option, a browser trusts the provider's certificate. */
    trustOption: `--ignore-certificate-errors-spki-list=${createHash('sha256').update(publicKey).digest('base64')}`,
    requested,
    close: () => {
      for (const server of [google, mailboxes]) server.close().closeAllConnections();
    },
  };
};
