import { readdir, readFile } from 'node:fs/promises';
import { join, resolve } from 'node:path';
import { Client } from 'pg';
import { CannotStart } from '../settings.ts';

const MIGRATIONS_FOLDER = resolve(import.meta.dirname, '../../migrations');
const MIGRATION_LOCK = 7_461_001;

/** Applies every SQL file that this database has not seen, in the order of their names. */
export const migrate = async (databaseUrl: string) => {
  const client = new Client({ connectionString: databaseUrl });
  client.on('notice', ({ severity, message }) => {
    if (severity === 'WARNING') console.warn(message);
  });
  await client.connect().catch((error: Error) => {
    const { host } = new URL(databaseUrl);
    throw new CannotStart(`PostgreSQL cannot be reached at ${host}: ${error.message}`, { cause: error });
  });
  try {
    await client.query('select pg_advisory_lock($1)', [MIGRATION_LOCK]);
    await client.query(
      'create table if not exists applied_migrations (name text primary key, applied_at timestamptz default now())',
    );
    const { rows } = await client.query<{ name: string }>('select name from applied_migrations');
    const applied = new Set(rows.map(row => row.name));
    const files = (await readdir(MIGRATIONS_FOLDER)).filter(name => name.endsWith('.sql')).sort();
    for (const name of files) if (!applied.has(name)) await apply(client, name);
  } finally {
    await client.end();
  }
};

const apply = async (client: Client, name: string) => {
  const text = await readFile(join(MIGRATIONS_FOLDER, name), 'utf8');
  try {
    await client.query('begin');
    await client.query(text);
    await client.query('insert into applied_migrations (name) values ($1)', [name]);
    await client.query('commit');
  } catch (error) {
    await client.query('rollback').catch(() => undefined);
    throw new Error(`The migration ${name} failed: ${(error as Error).message}`, { cause: error });
  }
};
