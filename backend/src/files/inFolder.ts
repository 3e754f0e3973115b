import { createReadStream } from 'node:fs';
import { link, mkdir, open, rm, stat } from 'node:fs/promises';
import { dirname, join } from 'node:path';
import { conflict } from '../http/refusals.ts';
import { settings } from '../settings.ts';
import type { FileStore } from './fileStore.ts';

const fileOf = (id: string) => join(settings.dataFolder, 'files', id.slice(0, 2), id);
const draftOf = (id: string) => `${fileOf(id)}.part`;

const refuseSecond = (error: NodeJS.ErrnoException) => {
  throw error.code === 'EEXIST' ? conflict('This file has been uploaded already.') : error;
};

/** Without it, a file may be gone after a power cut although its bytes were safe. Windows does this by itself. */
const flushFolder = async (folder: string) => {
  if (process.platform === 'win32') return;
  const handle = await open(folder);
  await handle.sync().finally(() => handle.close());
};

export const inFolder: FileStore = {
  write: async (id, bytes) => {
    const folder = dirname(fileOf(id));
    await mkdir(folder, { recursive: true, mode: 0o700 });
    const draft = await open(draftOf(id), 'wx', 0o600).catch(refuseSecond);
    try {
      // Its sender is still to hear what went wrong: a stream that ends in the usual way would take the line with it.
      await draft.writeFile(bytes.iterator({ destroyOnReturn: false }) as AsyncIterable<Buffer>);
      await draft.sync();
      await link(draftOf(id), fileOf(id)).catch(refuseSecond);
    } finally {
      await draft.close();
      await rm(draftOf(id), { force: true });
    }
    await flushFolder(folder);
  },
  settle: async id =>
    stat(fileOf(id)).then(
      ({ size }) => size,
      () => null,
    ),
  read: async (id, part) => createReadStream(fileOf(id), part),
  remove: async id => {
    await rm(draftOf(id), { force: true });
    await rm(fileOf(id), { force: true });
  },
  direct: null,
};
