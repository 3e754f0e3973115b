import S3rver from '@20minutes/s3rver';
import { mkdtemp, rm } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';

/** Every page may send and fetch, as long as it holds a signed address. */
const CORS = `<CORSConfiguration><CORSRule><AllowedOrigin>*</AllowedOrigin><AllowedHeader>*</AllowedHeader>
  <AllowedMethod>GET</AllowedMethod><AllowedMethod>PUT</AllowedMethod></CORSRule></CORSConfiguration>`;

/** An object store with one empty bucket. It can go away and come back. */
export const aBucket = async () => {
  const directory = await mkdtemp(join(tmpdir(), 'morvela-bucket-'));
  const start = async (port: number) => {
    const server = new S3rver({
      port,
      address: '127.0.0.1',
      silent: true,
      directory,
      configureBuckets: [{ name: 'morvela', configs: [CORS] }],
    });
    // It works out other signatures than real stores for the bucket itself and for a few characters: these it lets pass.
    server.middleware.unshift((context, next) => {
      if (context.path === '/morvela/' || /[!'()*]/.test(Object.values(context.query).join('')))
        context.app = Object.create(context.app, { allowMismatchedSignatures: { value: true } }) as object;
      return next();
    });
    const { port: ownPort } = await server.run();
    // On a busy machine a connection would be closed just as it is used again.
    server.httpServer.keepAliveTimeout = 0;
    return { server, port: ownPort };
  };
  let { server, port } = await start(0);
  return {
    url: `http://S3RVER:S3RVER@127.0.0.1:${port}/morvela`,
    goAway: () => server.close(),
    comeBack: async () => {
      ({ server, port } = await start(port));
    },
    stop: async () => {
      await server.close();
      await rm(directory, { recursive: true, force: true });
    },
  };
};
