import { createReadStream } from 'node:fs';
import { stat } from 'node:fs/promises';
import { extname, join, resolve, sep } from 'node:path';
import type { FastifyReply } from 'fastify';
import { settings } from '../settings.ts';
import type { App } from './app.ts';

const CONTENT_TYPES: Partial<Record<string, string>> = {
  '.html': 'text/html; charset=utf-8',
  '.js': 'text/javascript; charset=utf-8',
  '.mjs': 'text/javascript; charset=utf-8',
  '.css': 'text/css; charset=utf-8',
  '.json': 'application/json; charset=utf-8',
  '.svg': 'image/svg+xml',
  '.png': 'image/png',
  '.jpg': 'image/jpeg',
  '.webp': 'image/webp',
  '.ico': 'image/x-icon',
  '.woff2': 'font/woff2',
  '.mp3': 'audio/mpeg',
  '.wav': 'audio/wav',
  '.wasm': 'application/wasm',
};

/** The built screens, for any browser. An address that names no file gets the page itself. */
export const screenRoutes = (app: App) => {
  app.get('/*', { config: { right: 'public' } }, async (request, reply) => {
    const { '*': path } = request.params as { '*': string };
    if (path === 'api' || path.startsWith('api/')) return reply.callNotFound();
    // The build puts a hash of their content into the names of these files: another version has others.
    const isImmutable = path.startsWith('assets/');
    const found = (await findFile(path)) ?? (isImmutable ? null : await findFile('index.html'));
    if (!found) return reply.code(404).type('text/plain').send('This build of the screens has no such file.');
    // They are the same for every page. With it, a browser keeps what it fetched apart from what it imports.
    reply.removeHeader('vary');
    const tag = `"${found.size}-${found.modifiedAt}"`;
    reply.headers({
      ...SAFETY_HEADERS,
      'cache-control': isImmutable ? 'public, max-age=31536000, immutable' : 'no-cache',
      etag: tag,
    });
    if (request.headers['if-none-match'] === tag) return reply.code(304).send();
    return sendFile(reply, found);
  });
};

// What a page may load stands in the page itself; these are the ones that only work as headers.
const SAFETY_HEADERS = {
  'content-security-policy': "frame-ancestors 'none'",
  'x-content-type-options': 'nosniff',
  'referrer-policy': 'same-origin',
};

type FoundFile = { file: string; size: number; modifiedAt: number };

const findFile = async (path: string): Promise<FoundFile | null> => {
  const folder = resolve(settings.screensFolder);
  const file = join(folder, path);
  if (!file.startsWith(folder + sep) || path.includes('\0')) return null;
  const found = await stat(file).catch(() => null);
  return found?.isFile() ? { file, size: found.size, modifiedAt: found.mtimeMs } : null;
};

const sendFile = (reply: FastifyReply, { file, size }: FoundFile) =>
  reply
    .headers({
      'content-type': CONTENT_TYPES[extname(file).toLowerCase()] ?? 'application/octet-stream',
      'content-length': size,
    })
    .send(createReadStream(file));
