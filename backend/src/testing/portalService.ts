import { createServer } from 'node:http';
import type { AddressInfo } from 'node:net';
import type { PortalLogin } from '../clients/portals/portals.ts';
import { settings } from '../settings.ts';
import { testBackend } from './testBackend.ts';

type Answer = { status?: number; body: unknown };

/** Stands in for whoever reads the government portals. Answers the function that ends it. */
export const aPortalService = async (answer: (what: string, login: PortalLogin) => Answer) => {
  await testBackend();
  const server = createServer((request, response) => {
    let text = '';
    request.on('data', (part: Buffer) => (text += part.toString()));
    request.on('end', () => {
      const { status = 200, body } = answer(request.url ?? '', JSON.parse(text) as PortalLogin);
      response.writeHead(status, { 'content-type': 'application/json' }).end(JSON.stringify(body));
    });
  });
  await new Promise<void>(resolve => server.listen(0, '127.0.0.1', resolve));
  settings.portals = { url: `http://127.0.0.1:${(server.address() as AddressInfo).port}`, key: null };
  return () => {
    settings.portals = { url: null, key: null };
    server.close();
  };
};
