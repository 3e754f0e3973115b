import { expect, test } from 'vitest';
import type { ApiError } from '../requests/apiErrors.ts';
import { normaliseAsset } from './assetsApi.ts';
import { toAsciiFileName, uploadViaPresign } from './uploadViaPresign.ts';

const MB = 1024 * 1024;
const fileOf = (size: number, name = 'Résumé.pdf') =>
  Object.defineProperty(new File(['x'], name, { type: 'application/pdf', lastModified: 1 }), 'size', {
    value: size,
  });

type Answer = { data: unknown } | { error: ApiError };
const refusal = (status: ApiError['status']): Answer => ({ error: { status } });
const presigned: Answer = {
  data: { data: { uploadId: 'up/1', uploadUrl: 'https://storage/1', headers: { 'x-amz-acl': 'private' } } },
};
const stored: Answer = { data: { data: { id: 'a1' } } };

/** Uploads with made-up answers and tells what was asked of whom. */
const upload = async ({
  presign = presigned,
  storage = async () => new Response(),
  confirmed = stored,
  kind = 'asset' as const,
  size = 3,
}: {
  presign?: Answer;
  storage?: () => Promise<Response>;
  confirmed?: Answer;
  kind?: 'asset' | 'chat';
  size?: number;
}) => {
  const asked: string[] = [];
  const bodies: unknown[] = [];
  const result = await uploadViaPresign(fileOf(size), kind, {
    taskId: 'task-7',
    request: async ({ url, params, body }) => {
      asked.push(`${url}${params?.taskId ? `?taskId=${params.taskId}` : ''}`);
      bodies.push(body);
      return url.endsWith('presign') ? presign : confirmed;
    },
    sendToStorage: async (url, init) => {
      asked.push(`${init.method} ${url} ${JSON.stringify(init.headers)}`);
      return storage();
    },
  });
  return { result, asked, bodies };
};

test('the bytes go to the storage and the backend confirms', async () => {
  const { result, asked, bodies } = await upload({ size: 25 * MB });
  expect(asked).toEqual([
    '/assets/uploads/presign',
    'PUT https://storage/1 {"x-amz-acl":"private"}',
    '/assets/uploads/up%2F1/confirm',
  ]);
  expect(bodies[0]).toEqual({
    fileName: 'Résumé.pdf',
    contentType: 'application/pdf',
    size: 25 * MB,
    taskId: 'task-7',
  });
  expect(result).toEqual(stored);
});

test('after a lost last answer, another try asks for it again and sends no second file', async () => {
  const [dropped, gone] = [refusal('FETCH_ERROR'), refusal(404)];
  expect((await upload({ confirmed: dropped })).result).toEqual(dropped);
  expect((await upload({ confirmed: dropped })).asked).toEqual(['/assets/uploads/up%2F1/confirm']);
  // Somebody has removed it meanwhile.
  expect((await upload({ confirmed: gone })).asked).toHaveLength(4);
  const heard = await upload({});
  expect(heard).toMatchObject({ result: stored, asked: ['/assets/uploads/up%2F1/confirm'] });
  expect((await upload({})).asked).toHaveLength(3);
});

test.each([
  { kind: 'asset', size: 25 * MB + 1, limit: '25 MB' },
  { kind: 'chat', size: 5 * MB + 1, limit: '5 MB' },
] as const)('a file of kind $kind over $limit is refused unasked', async ({ kind, size, limit }) => {
  const { result, asked } = await upload({ kind, size });
  expect(asked).toEqual([]);
  expect(result.error).toEqual({
    status: 'CUSTOM_ERROR',
    error: `File exceeds the ${limit} limit`,
    data: { code: 'FILE_TOO_LARGE', maxBytes: size - 1 },
  });
});

test.each([404, 405, 'FETCH_ERROR'] as const)('after %s the older upload is used', async status => {
  const { result, asked, bodies } = await upload({ presign: refusal(status) });
  expect(asked).toEqual(['/assets/uploads/presign', '/assets/upload?taskId=task-7']);
  expect(((bodies[1] as FormData).get('file') as File).name).toBe('Resume.pdf');
  expect(result).toEqual(stored);

  const chat = await upload({ presign: refusal(status), kind: 'chat' });
  expect(chat.asked).toEqual(['/chat/attachments/uploads/presign', '/chat/attachments/extract']);
  expect(((chat.bodies[1] as FormData).get('file') as File).name).toBe('Résumé.pdf');
});

test.each([
  { why: 'a refusal', options: { presign: refusal(500) }, error: { status: 500 } },
  {
    why: 'an answer without an address',
    options: { presign: { data: { data: { uploadId: '1' } } } },
    error: { status: 'CUSTOM_ERROR', error: 'Malformed presign response' },
  },
  {
    why: 'a refusal by the storage',
    options: { storage: async () => new Response(null, { status: 403 }) },
    error: { status: 403, data: 'Upload to storage failed' },
  },
  {
    why: 'a dropped line to the storage',
    options: { storage: async () => Promise.reject(new TypeError('Failed to fetch')) },
    error: { status: 'FETCH_ERROR', error: 'Failed to fetch' },
  },
])('$why is the result', async ({ options, error }) => {
  const { result, asked } = await upload(options);
  expect(result.error).toEqual(error);
  expect(asked.some(one => /confirm|assets\/upload$/.test(one))).toBe(false);
});

test('older servers want plain file names', () => {
  expect(toAsciiFileName('कर\u200B 2025\u00A0a.pdf')).toBe(' 2025 a.pdf');
});

test.each([
  [
    { s3Key: 'k', fileName: 'a.pdf' },
    { id: 'k', key: 'k', name: 'a.pdf' },
  ],
  [
    { id: '1', key: '', assetKey: 'k', name: 'b' },
    { id: '1', key: '', name: 'b' },
  ],
  [{}, { id: '', key: '' }],
])('the file record %j is kept as %j', (record, kept) => {
  expect(normaliseAsset(record)).toEqual(kept);
});
