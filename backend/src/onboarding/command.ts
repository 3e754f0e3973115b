import { join } from 'node:path';
import { openDataFolder } from '../dataFolder.ts';
import { closePools, openPools } from '../database/database.ts';
import { findEmbeddedServer, startEmbeddedServer } from '../database/embeddedServer.ts';
import { migrate } from '../database/migrate.ts';
import { Refusal } from '../http/refusals.ts';
import { CannotStart, readSettings, settings } from '../settings.ts';

/** A command of whoever looks after the service: with the service's settings, while it runs or while it rests. */
export const runCommand = async (command: (args: string[]) => Promise<string>) => {
  try {
    Object.assign(settings, readSettings());
    console.log(await withDatabase(() => command(process.argv.slice(2))));
  } catch (error) {
    console.error(error instanceof CannotStart || error instanceof Refusal ? error.message : error);
    process.exitCode = 1;
  }
};

const withDatabase = async <Result>(task: () => Promise<Result>) => {
  await openDataFolder();
  const folder = join(settings.dataFolder, 'database');
  const running = settings.databaseUrl ?? (await findEmbeddedServer(folder));
  const own = running ? null : await startEmbeddedServer(folder);
  const url = running ?? own?.url ?? '';
  try {
    await migrate(url);
    openPools(url);
    return await task();
  } finally {
    await closePools();
    await own?.stop();
  }
};
