import { on, once } from 'node:events';
import { createServer, type IncomingMessage, type Server, type ServerResponse } from 'node:http';
import { shell } from 'electron';

/*
 * A provider's page opens in the person's own browser, which then brings the answer to an address of this machine.
 * The host listens there for as long as it takes.
 */

export const LOOPBACK_HOST = '127.0.0.1';

/** What came back, or why nothing did, in the words that the screens know. */
export type Callback = { answer: string } | { refusal: string };

/** Port 0 takes any that is free. */
export const listen = async (port: number) => {
  const server = createServer().listen(port, LOOPBACK_HOST);
  await once(server, 'listening');
  return server;
};

export const portOf = (server: Server) => {
  const address = server.address();
  return typeof address === 'object' ? address?.port : undefined;
};

export const closeServer = async (server: Server) => {
  server.close();
  server.closeAllConnections();
  await once(server, 'close');
};

/** Some systems answer only when the browser is closed again, so only a failure counts. */
export const openInBrowser = (address: string, attempt: AbortController) => {
  shell.openExternal(address).catch((error: Error) => attempt.abort(error));
};

type Wait = {
  /** Tells the callback from the browser's other requests, such as the one for an icon. */
  parse: (requestUrl: string) => Callback | null;
  receivedText: string;
  timedOutText: string;
  timeoutMs: number;
  /** Whoever aborts it gives the reason in an error. */
  attempt: AbortController;
};

/** The first callback decides, whatever it holds. */
export const waitForCallback = async (
  server: Server,
  { parse, receivedText, timedOutText, timeoutMs, attempt }: Wait,
) => {
  const timer = setTimeout(() => attempt.abort(new Error(timedOutText)), timeoutMs);
  try {
    const requests = on(server, 'request', { signal: attempt.signal });
    for (;;) {
      const [request, response] = (await requests.next()).value as [IncomingMessage, ServerResponse];
      const callback = parse(request.url ?? '');
      if (callback) return await settle(callback, response, receivedText);
      response.writeHead(404).end();
    }
  } catch (error) {
    attempt.signal.throwIfAborted();
    throw error;
  } finally {
    clearTimeout(timer);
  }
};

const settle = async (callback: Callback, response: ServerResponse, receivedText: string) => {
  const isGood = 'answer' in callback;
  const headers = { 'Content-Type': 'text/html; charset=utf-8', Connection: 'close' };
  response.writeHead(isGood ? 200 : 400, headers);
  response.end(loopbackResultPage(isGood ? receivedText : 'Sign-in was not completed'));
  await once(response, 'close');
  if (isGood) return callback.answer;
  throw new Error(callback.refusal);
};

const loopbackResultPage = (message: string) => `<!doctype html>
<html lang="en">
  <head>
    <meta charset="utf-8">
    <title>Morvela</title>
    <style>
      body { display: grid; place-content: center; min-height: 100vh; margin: 0; text-align: center; font-family: system-ui, sans-serif; }
    </style>
  </head>
  <body>
    <h1>${message}</h1>
    <p>You can close this tab and return to the Morvela app to continue.</p>
  </body>
</html>
`;
