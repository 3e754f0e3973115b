import { mkdir } from 'node:fs/promises';
import type { AddressInfo } from 'node:net';
import { join } from 'node:path';
import { closePools, openPools } from './database/database.ts';
import { startEmbeddedServer } from './database/embeddedServer.ts';
import { migrate } from './database/migrate.ts';
import { addDemoData } from './demo/demoData.ts';
import { features } from './features.ts';
import { type App, createApp, type KnownRoute } from './http/app.ts';
import { setOwnOrigin } from './http/origins.ts';
import { openTokenKeys } from './identity/idTokens.ts';
import { readSettings, type Settings, settings } from './settings.ts';

export type Backend = {
  /** Such as http://127.0.0.1:47100 */
  address: string;
  routes: readonly KnownRoute[];
  stop: () => Promise<void>;
};

/** Starts everything behind the screens. One backend runs in a process at a time. */
export const startBackend = async (chosen: Partial<Settings> = {}): Promise<Backend> => {
  Object.assign(settings, readSettings(), chosen);
  const stops: (() => Promise<unknown>)[] = [];
  const stop = async () => {
    for (let next = stops.pop(); next; next = stops.pop()) await next();
  };
  try {
    await mkdir(settings.dataFolder, { recursive: true, mode: 0o700 });
    const databaseUrl = settings.databaseUrl ?? (await startOwnDatabase(stops));
    await migrate(databaseUrl);
    openPools(databaseUrl);
    stops.push(closePools);
    await openTokenKeys();
    if (settings.hasDemoData) await addDemoData();

    const routes: KnownRoute[] = [];
    const app = await createApp(route => routes.push(route));
    stops.push(() => app.close());
    await app.register(
      async api => {
        for (const addRoutes of features) await addRoutes(api);
      },
      { prefix: '/api' },
    );
    const address = await listen(app);
    return { address, routes, stop };
  } catch (error) {
    await stop();
    throw error;
  }
};

const startOwnDatabase = async (stops: (() => Promise<unknown>)[]) => {
  const server = await startEmbeddedServer(join(settings.dataFolder, 'database'));
  stops.push(server.stop);
  return server.url;
};

const listen = async (app: App) => {
  const { host, port } = settings;
  await app.listen({ host, port }).catch((error: NodeJS.ErrnoException) => {
    if (error.code !== 'EADDRINUSE') throw error;
    throw new Error(`Port ${port} is taken by another program. Set MORVELA_PORT to a free one.`, {
      cause: error,
    });
  });
  const address = `http://${host.includes(':') ? `[${host}]` : host}:${(app.server.address() as AddressInfo).port}`;
  setOwnOrigin(address);
  return address;
};
