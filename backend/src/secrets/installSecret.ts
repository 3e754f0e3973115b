import { hkdfSync, randomBytes, randomUUID } from 'node:crypto';
import { link, readFile, rm, writeFile } from 'node:fs/promises';
import { join } from 'node:path';
import { acrossFirms } from '../database/database.ts';
import { CannotStart, settings } from '../settings.ts';
import { installation } from '../identity/identityTables.ts';

const SECRET_BYTES = 32;

let secret: Buffer | undefined;

/**
 * Whatever is signed or sealed rests on one secret. A setting gives it to all processes; without one, the first start
 * makes it and keeps it in the data folder. With another secret than before, people would be signed out at random and
 * saved passwords be lost, so such a process does not start.
 */
export const openInstallSecret = async () => {
  secret = Buffer.from(settings.secret ?? (await ownSecret()), 'base64');
  if (secret.length !== SECRET_BYTES)
    throw new CannotStart(`MORVELA_SECRET must be ${SECRET_BYTES} bytes in base64: openssl rand -base64 32`);
  const mark = keyFor('mark');
  const known = await acrossFirms(async tx => {
    await tx.insert(installation).values({ secretMark: mark }).onConflictDoNothing();
    return tx.select().from(installation);
  });
  if (!known[0]?.secretMark.equals(mark)) throw new CannotStart(OTHER_SECRET);
};

const OTHER_SECRET =
  'This database was used with another secret. Set MORVELA_SECRET to the one of the other processes, or to what the file "sealing-key" in the data folder of the first one says.';

/** Also what people's saved passwords are sealed with. */
export const openedSecret = () => {
  if (!secret) throw new Error('The secret is not open');
  return secret;
};

/** A key for one purpose, which tells nothing about those for others. */
export const keyFor = (purpose: string) =>
  Buffer.from(hkdfSync('sha256', openedSecret(), '', purpose, SECRET_BYTES));

const ownSecret = async () => {
  const file = join(settings.dataFolder, 'sealing-key');
  const existing = await readFile(file, 'utf8').catch(() => null);
  if (existing) return existing;
  // Written aside and then linked: a half-written secret never counts, and of two first starts one wins.
  const draft = `${file}.${randomUUID()}`;
  await writeFile(draft, randomBytes(SECRET_BYTES).toString('base64'), { mode: 0o600 });
  await link(draft, file).catch(() => undefined);
  await rm(draft);
  return readFile(file, 'utf8');
};
