import { createReadStream } from 'node:fs';
import { link, mkdir, open, rm, stat } from 'node:fs/promises';
import { dirname, join } from 'node:path';
import type { Readable } from 'node:stream';
import { conflict } from '../http/refusals.ts';
import { settings } from '../settings.ts';

// An id and nothing else: what people call their files never becomes part of a path.
const fileOf = (id: string) => join(settings.dataFolder, 'files', id.slice(0, 2), id);
const draftOf = (id: string) => `${fileOf(id)}.part`;

/** Keeps the bytes whole or not at all, and never in the place of others. */
export const writeFileOnce = async (id: string, bytes: Readable) => {
  const folder = dirname(fileOf(id));
  await mkdir(folder, { recursive: true, mode: 0o700 });
  const draft = await open(draftOf(id), 'wx', 0o600).catch(refuseSecond);
  try {
    // Its sender is still to hear what went wrong: a stream that ends in the usual way would take the line with it.
    for await (const chunk of bytes.iterator({ destroyOnReturn: false })) await draft.write(chunk as Buffer);
    await draft.sync();
    await link(draftOf(id), fileOf(id)).catch(refuseSecond);
  } finally {
    await draft.close();
    await rm(draftOf(id), { force: true });
  }
  await flushFolder(folder);
};

const refuseSecond = (error: NodeJS.ErrnoException) => {
  throw error.code === 'EEXIST' ? conflict('This file has been uploaded already.') : error;
};

/** Without it, a file may be gone after a power cut although its bytes were safe. Windows does this by itself. */
const flushFolder = async (folder: string) => {
  if (process.platform === 'win32') return;
  const handle = await open(folder);
  await handle.sync().finally(() => handle.close());
};

/** Null while not all of it is there. */
export const fileSize = async (id: string) =>
  stat(fileOf(id)).then(
    ({ size }) => size,
    () => null,
  );

export const readFileBytes = (id: string, range: { start?: number; end?: number } = {}) =>
  createReadStream(fileOf(id), range);

export const removeFile = async (id: string) => {
  await rm(draftOf(id), { force: true });
  await rm(fileOf(id), { force: true });
};
