declare module '@20minutes/s3rver' {
  import type { Server } from 'node:http';
  import type { AddressInfo } from 'node:net';

  type Context = { app: object; path: string; query: Record<string, string | string[]> };

  export default class S3rver {
    constructor(options: object);
    middleware: ((context: Context, next: () => Promise<void>) => Promise<void>)[];
    /** Once it runs. */
    httpServer: Server;
    run(): Promise<AddressInfo>;
    close(): Promise<void>;
  }
}
