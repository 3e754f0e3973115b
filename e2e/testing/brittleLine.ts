import { once } from 'node:events';
import { type AddressInfo, connect, createServer, type Socket } from 'node:net';
import { chromium } from 'playwright-core';

/** What becomes of new connections: they reach the application, get no answer, are refused, or meet a gateway. */
type Condition = 'good' | 'silent' | 'refusing' | { gatewayAnswers: string };

/** Stands between a browser and the application, and breaks in the ways that lines break. */
export const openBrittleLine = async (applicationUrl: string) => {
  const application = new URL(applicationUrl);
  const carried = new Set<{ client: Socket; cut: () => void; silence: () => void }>();
  let condition: Condition = 'good';

  const server = createServer(client => {
    client.on('error', () => {});
    if (condition === 'refusing') client.resetAndDestroy();
    else if (condition === 'silent') client.pause();
    else if (condition === 'good') carry(client);
    else client.once('data', () => client.end((condition as { gatewayAnswers: string }).gatewayAnswers));
  });

  const carry = (client: Socket) => {
    const backend = connect(Number(application.port), application.hostname);
    backend.on('error', () => client.destroy());
    client.pipe(backend).pipe(client);
    const connection = {
      client,
      cut: () => {
        client.resetAndDestroy();
        backend.destroy();
      },
      // Neither side learns of it, as when a router forgets a connection.
      silence: () => {
        client.unpipe().pause();
        backend.unpipe().pause();
      },
    };
    carried.add(connection);
    client.on('close', () => {
      carried.delete(connection);
      backend.destroy();
    });
  };

  server.listen(0, '127.0.0.1');
  await once(server, 'listening');
  const { port } = server.address() as AddressInfo;

  return {
    /** A browser that reaches the application over this line alone. */
    openBrowser: () =>
      chromium.launch({
        executablePath: process.env.MORVELA_CHROMIUM,
        args: [`--host-resolver-rules=MAP ${application.host} 127.0.0.1:${port}`],
      }),
    /** For connections from now on; those that exist go on as they are. */
    become: (next: Condition) => {
      condition = next;
    },
    /** Existing connections look open and carry nothing any more. */
    silence: () => {
      for (const connection of carried) connection.silence();
    },
    cut: () => {
      for (const connection of carried) connection.cut();
    },
    close: () => {
      for (const connection of carried) connection.cut();
      server.close();
    },
  };
};
