import { mkdtemp, rm, writeFile } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { setTimeout as sleep } from 'node:timers/promises';
import { Client } from 'pg';
import { expect, test } from 'vitest';
import { patience } from '../../../scripts/lib/patience.ts';
import { aDatabase } from '../testing/aDatabase.ts';
import { repeatUntil } from '../testing/repeatUntil.ts';
import { migrate } from './migrate.ts';

test('a migration that has to wait for somebody holds up nobody else', async () => {
  const [{ url, query }, folder] = [await aDatabase(), await mkdtemp(join(tmpdir(), 'morvela-migrations-'))];
  await writeFile(join(folder, '0001_visitors.sql'), 'create table visitors (name text)');
  await migrate(url, folder);
  await writeFile(join(folder, '0002_hosts.sql'), 'alter table visitors add column host text');

  const longReader = new Client({ connectionString: url });
  await longReader.connect();
  await longReader.query('begin; select * from visitors');
  const reading = sleep(patience(4000)).then(() => longReader.end());
  const longestWait = { ms: 0 };
  await repeatUntil(migrate(url, folder), async () => {
    const start = performance.now();
    await query('select * from visitors');
    longestWait.ms = Math.max(longestWait.ms, performance.now() - start);
  });
  await reading;
  await query('select host from visitors');
  expect(longestWait.ms).toBeLessThan(patience(3000));
  await rm(folder, { recursive: true });
});
