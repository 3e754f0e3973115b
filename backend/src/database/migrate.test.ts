import { mkdtemp, rm, writeFile } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { Client } from 'pg';
import { expect, test, vi } from 'vitest';
import { aDatabase } from '../testing/aDatabase.ts';
import { PATIENCE } from '../testing/openWindow.ts';
import { migrate } from './migrate.ts';

test('a migration that has to wait for somebody holds up nobody else', async () => {
  const [{ url, query }, folder] = [await aDatabase(), await mkdtemp(join(tmpdir(), 'morvela-migrations-'))];
  await writeFile(join(folder, '0001_visitors.sql'), 'create table visitors (name text)');
  await migrate(url, folder);
  await writeFile(join(folder, '0002_hosts.sql'), 'alter table visitors add column host text');

  const longReader = new Client({ connectionString: url });
  await longReader.connect();
  await longReader.query('begin; select * from visitors');
  const migrating = migrate(url, folder);
  const waiting = `select from pg_locks where not granted and relation = 'visitors'::regclass`;
  await vi.waitFor(async () => expect((await query(waiting)).rowCount).toBe(1), PATIENCE);
  // The first reader is still there, so whoever had to wait behind the migration would do so for ever.
  await query('select * from visitors');
  await longReader.end();
  await migrating;
  await query('select host from visitors');
  await rm(folder, { recursive: true });
});
