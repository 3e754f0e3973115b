import { randomUUID } from 'node:crypto';
import { link, readFile, rm, writeFile } from 'node:fs/promises';
import { join } from 'node:path';
import { settings } from '../settings.ts';

/** A secret that is made at the first start and never leaves this installation. */
export const installSecret = async (name: string, make: () => string) => {
  const file = join(settings.dataFolder, name);
  const existing = await readFile(file, 'utf8').catch(() => null);
  if (existing) return existing;
  // Written aside and then linked: a half-written secret never counts, and of two first starts one wins.
  const draft = `${file}.${randomUUID()}`;
  await writeFile(draft, make(), { mode: 0o600 });
  await link(draft, file).catch(() => undefined);
  await rm(draft);
  return readFile(file, 'utf8');
};
