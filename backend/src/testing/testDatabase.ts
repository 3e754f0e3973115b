import { mkdtemp, rm } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { startEmbeddedServer } from '../database/embeddedServer.ts';
import { migrate } from '../database/migrate.ts';

/** One database for the whole run. Durability is not what these tests measure. */
export default async () => {
  const folder = await mkdtemp(join(tmpdir(), 'morvela-tests-'));
  const server = await startEmbeddedServer(join(folder, 'database'), ['fsync=off', 'max_connections=300']);
  await migrate(server.url);
  process.env.MORVELA_TEST_DATABASE = server.url;
  process.env.MORVELA_TEST_DATA = join(folder, 'backend');
  return async () => {
    await server.stop();
    await rm(folder, { recursive: true, force: true });
  };
};
