import { type Backend, startBackend } from '../startBackend.ts';

let started: Promise<Backend> | undefined;

/** The backend that the tests of this worker share, on a free port and the run's own database. */
export const testBackend = () => {
  started ??= startBackend({
    port: 0,
    databaseUrl: process.env.MORVELA_TEST_DATABASE ?? '',
    dataFolder: process.env.MORVELA_TEST_DATA ?? '',
    hasDemoData: false,
  });
  return started;
};
