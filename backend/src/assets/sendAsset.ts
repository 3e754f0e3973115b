import type { FastifyReply, FastifyRequest } from 'fastify';
import { fileStore } from '../files/fileStore.ts';
import type { Asset } from './assetTable.ts';
import { isShown } from './fileNames.ts';
import { notFound } from '../http/refusals.ts';

/** What others uploaded is shown only where it cannot act, and is handed over as a download otherwise. */
export const sendAsset = async (request: FastifyRequest, reply: FastifyReply, asset: Asset) => {
  const type = contentType(asset.mimeType);
  const disposition = contentDisposition(isShown(asset.mimeType) ? 'inline' : 'attachment', asset.fileName);
  const { direct, settle, read } = fileStore();
  if (direct) {
    // Asked again each time, since the person may have lost the right meanwhile.
    reply.header('cache-control', 'no-store').header('referrer-policy', 'no-referrer');
    return reply.redirect(await direct.forReading(asset.id, { type, disposition }));
  }
  const size = await settle(asset.id, asset.size);
  if (size === null) throw notFound('This file no longer exists.');
  const tag = `"${asset.id}"`;
  reply.headers({
    'content-type': type,
    'content-disposition': disposition,
    'x-content-type-options': 'nosniff',
    'content-security-policy': SAFE_VIEW,
    'referrer-policy': 'no-referrer',
    'cache-control': 'private, max-age=3600, immutable',
    'accept-ranges': 'bytes',
    etag: tag,
  });
  const { range, 'if-range': isFor = tag } = request.headers;
  const part = isFor === tag ? rangeOf(range, size) : null;
  if (part === 'none') return reply.code(416).header('content-range', `bytes */${size}`).send();
  if (!part) return reply.header('content-length', size).send(await read(asset.id));
  return reply
    .code(206)
    .headers({
      'content-range': `bytes ${part.start}-${part.end}/${size}`,
      'content-length': part.end - part.start + 1,
    })
    .send(await read(asset.id, part));
};

const SAFE_VIEW = "default-src 'none'; img-src 'self'; media-src 'self'; style-src 'unsafe-inline'";

const contentType = (mimeType: string) => {
  if (!isShown(mimeType)) return 'application/octet-stream';
  return mimeType === 'text/plain' ? 'text/plain; charset=utf-8' : mimeType;
};

const contentDisposition = (kind: 'inline' | 'attachment', fileName: string) => {
  // One form of the name for every language, and one for what knows only the oldest.
  const plain = fileName.replaceAll(/[^ -~]|["\\]/g, '_');
  const full = encodeURIComponent(fileName).replaceAll(
    /['()*]/g,
    character => `%${character.charCodeAt(0).toString(16)}`,
  );
  return `${kind}; filename="${plain}"; filename*=UTF-8''${full}`;
};

/** One part, as viewers of long documents and recordings ask for. Null means the whole, 'none' that it has no such part. */
export const rangeOf = (header: string | undefined, size: number) => {
  const [, from = '', to = ''] = /^bytes=(\d*)-(\d*)$/.exec(header ?? '') ?? [];
  if (!from && !to) return null;
  const start = from ? Number(from) : Math.max(0, size - Number(to));
  const end = from && to ? Math.min(Number(to), size - 1) : size - 1;
  return start <= end ? { start, end } : 'none';
};
