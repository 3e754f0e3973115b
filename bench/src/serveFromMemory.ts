import { readFile } from 'node:fs/promises';
import { createServer, type IncomingMessage } from 'node:http';
import { extname, join } from 'node:path';
import { buffer } from 'node:stream/consumers';
import { WebSocketServer } from 'ws';

const CONTENT_TYPES: Partial<Record<string, string>> = {
  '.html': 'text/html; charset=utf-8',
  '.js': 'text/javascript',
  '.css': 'text/css',
  '.svg': 'image/svg+xml',
  '.woff2': 'font/woff2',
};

/** Every answer of the backend is asked for once and then kept, so that only the screens take their time. */
export const serveFromMemory = async (port: number, folders: string[], backend: string) => {
  const kept = new Map<string, ReturnType<typeof answerFile>>();
  const server = createServer((request, response) => {
    const key = `${request.method} ${request.url}`;
    const answer =
      kept.get(key) ?? (isForBackend(request) ? askBackend(backend, request) : answerFile(folders, request));
    kept.set(key, answer);
    answer.then(
      ({ status, type, body }) => response.writeHead(status, { 'content-type': type }).end(body),
      (error: unknown) => response.writeHead(500).end(String(error)),
    );
  });
  // Windows may listen; there is no news.
  const sockets = new WebSocketServer({ noServer: true });
  server.on('upgrade', (request, stream, start) => sockets.handleUpgrade(request, stream, start, () => {}));
  await new Promise<void>((resolve, reject) => server.on('error', reject).listen(port, '127.0.0.1', resolve));
};

const isForBackend = ({ url = '' }: IncomingMessage) => /^\/(api|identitytoolkit|securetoken)/.test(url);

const askBackend = async (backend: string, request: IncomingMessage) => {
  const { authorization, 'x-firm-id': firmId, 'content-type': sentType } = request.headers;
  const headers = { authorization, 'x-firm-id': firmId as string | undefined, 'content-type': sentType };
  const answer = await fetch(`${backend}${request.url}`, {
    method: request.method,
    headers: Object.entries(headers).flatMap(([name, value]) =>
      value ? [[name, value] as [string, string]] : [],
    ),
    body: request.method === 'GET' ? null : await buffer(request),
  });
  return {
    status: answer.status,
    type: answer.headers.get('content-type') ?? 'text/plain',
    body: Buffer.from(await answer.arrayBuffer()),
  };
};

const answerFile = async (folders: string[], { url = '' }: IncomingMessage) => {
  const path = new URL(url, 'http://screens').pathname.replace(/\/$/, '/index.html');
  for (const folder of folders) {
    const body = await readFile(join(folder, path)).catch(() => null);
    if (body) return { status: 200, type: CONTENT_TYPES[extname(path)] ?? 'application/octet-stream', body };
  }
  return { status: 404, type: 'text/plain', body: Buffer.from('') };
};
