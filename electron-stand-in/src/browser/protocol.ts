import { readFile } from 'node:fs/promises';
import http, { type RequestOptions } from 'node:http';
import https from 'node:https';
import { extname } from 'node:path';
import { fileURLToPath } from 'node:url';
import type { Session } from './connection.ts';

const CONTENT_TYPES: Record<string, string> = {
  '.css': 'text/css; charset=utf-8',
  '.html': 'text/html; charset=utf-8',
  '.ico': 'image/x-icon',
  '.jpg': 'image/jpeg',
  '.js': 'text/javascript; charset=utf-8',
  '.json': 'application/json',
  '.mp3': 'audio/mpeg',
  '.ogg': 'audio/ogg',
  '.pdf': 'application/pdf',
  '.png': 'image/png',
  '.svg': 'image/svg+xml',
  '.wasm': 'application/wasm',
  '.wav': 'audio/wav',
  '.webp': 'image/webp',
  '.woff2': 'font/woff2',
};

type Handler = (request: Request) => Response | Promise<Response>;
const handlers = new Map<string, Handler>();

export const protocol = {
  registerSchemesAsPrivileged: () => {},
  handle: (scheme: string, handler: Handler) => handlers.set(scheme, handler),
};

export const net = {
  fetch: async (address: string, options?: RequestInit) => {
    if (!address.startsWith('file:')) return fetch(address, options);
    const path = fileURLToPath(address);
    const type = CONTENT_TYPES[extname(path)] ?? 'application/octet-stream';
    return new Response(await readFile(path), { headers: { 'content-type': type } });
  },
  request: (options: RequestOptions) => (options.protocol === 'https:' ? https : http).request(options),
};

/*
 * The browser knows no schemes but its own, so scheme://host/ stands at https://host.scheme.localhost/ there:
 * a secure page with an origin of its own, which the stand-in answers without a network.
 */
export const toBrowserAddress = (address: string) =>
  address.replace(/^([\w-]+):\/\/([\w-]+)/, (start, scheme: string, host: string) =>
    handlers.has(scheme) ? `https://${host}.${scheme}.localhost` : start,
  );

export const fromBrowserAddress = (address: string) =>
  address.replace(/^https:\/\/([\w-]+)\.([\w-]+)\.localhost/, (start, host: string, scheme: string) =>
    handlers.has(scheme) ? `${scheme}://${host}` : start,
  );

type DocumentRequest = { address: string; frameId: string; isRedirect: boolean };

/**
 * Answers what the page asks of the application's schemes with the handlers that the application gave them, and
 * tells of every document before it is asked for; `mayLoad` can still refuse it.
 */
export const answerRequests = (page: Session, mayLoad: (request: DocumentRequest) => boolean) => {
  const answer = async (requestId: string, address: string, handler: Handler) => {
    const response = await handler(new Request(address));
    await page.send('Fetch.fulfillRequest', {
      requestId,
      responseCode: response.status,
      responseHeaders: [...response.headers].map(([name, value]) => ({ name, value })),
      body: Buffer.from(await response.arrayBuffer()).toString('base64'),
    });
  };
  page.on('Fetch.requestPaused', ({ requestId, request, resourceType, frameId, redirectedRequestId }) => {
    const fail = (errorReason: 'Aborted' | 'Failed') =>
      page.send('Fetch.failRequest', { requestId, errorReason }).catch(() => {});
    const address = fromBrowserAddress(request.url);
    const isDocument = resourceType === 'Document';
    if (isDocument && !mayLoad({ address, frameId, isRedirect: redirectedRequestId !== undefined })) {
      void fail('Aborted');
      return;
    }
    const handler = handlers.get(new URL(address).protocol.slice(0, -1));
    if (handler) answer(requestId, address, handler).catch(() => fail('Failed'));
    else page.send('Fetch.continueRequest', { requestId }).catch(() => {});
  });
  const schemes = [...handlers.keys()].map(scheme => ({ urlPattern: `https://*.${scheme}.localhost/*` }));
  return page.send('Fetch.enable', { patterns: [...schemes, { resourceType: 'Document' }] });
};
