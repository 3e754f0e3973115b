import '../database/fasterImports.ts';
import { readFile } from 'node:fs/promises';
import { join } from 'node:path';

// The real program with one more route, which writes two rows: for tests that kill it while it does.
const { sql } = await import('drizzle-orm');
const { features } = await import('../features.ts');
const { acrossFirms } = await import('../database/database.ts');
const { settings } = await import('../settings.ts');
const { Client } = await import('pg');

features.push(app => {
  app.post('/notes/:name', { config: { right: 'public' } }, async ({ params }) => {
    const { name } = params as { name: string };
    await acrossFirms(async tx => {
      await tx.execute(sql`insert into demo_parts (name) values (${name})`);
      await tx.execute(sql`insert into demo_parts (name) values (${`${name} too`})`);
    });
    return { data: name };
  });
  app.get('/notes', { config: { right: 'public' } }, async () => {
    const { rows } = await acrossFirms(tx => tx.execute<{ name: string }>(sql`select name from demo_parts`));
    return { data: rows.map(row => row.name) };
  });
});

await import('../main.ts');

// A library may let go of a connection and leave nobody to hear that it broke.
const folder = join(settings.dataFolder, 'database');
const port = (await readFile(join(folder, 'data/postmaster.pid'), 'utf8')).split('\n')[3];
const password = await readFile(join(folder, 'password'), 'utf8');
await new Client(`postgres://morvela:${password}@127.0.0.1:${port}/postgres`).connect();
