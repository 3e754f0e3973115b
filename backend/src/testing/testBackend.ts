import { randomUUID } from 'node:crypto';
import { features } from '../features.ts';
import type { App } from '../http/app.ts';
import { settings } from '../settings.ts';
import { type Backend, startBackend } from '../startBackend.ts';
import { registerTestJob } from './aJob.ts';

/** Who is asking, as a rule would see them: for tests of what comes before the rules. */
const probeRoutes = (app: App) => {
  app.get('/probe', { config: { right: 'member' } }, async ({ member }) => ({ data: member }));
  app.get('/probe/tasks', { config: { right: ['tasks:view.all', 'tasks:view.assigned'] } }, async () => ({
    data: [],
  }));
};

let started: Promise<Backend> | undefined;

/** The backend that the tests of this worker share, on a free port and the run's own database. */
export const testBackend = () => {
  started ??= start();
  return started;
};

const start = async () => {
  features.push(probeRoutes, registerTestJob);
  const backend = await startBackend({
    port: 0,
    databaseUrl: process.env.MORVELA_TEST_DATABASE ?? '',
    dataFolder: process.env.MORVELA_TEST_DATA ?? '',
    hasDemoData: false,
    // The processes of a test run end when they like, and each has an address of its own.
    jobGroup: `${randomUUID()}/`,
  });
  // Whoever wants a mail server has one of their own; nobody's is asked by accident.
  settings.mailboxes.yahoo = { imapUrl: 'imap://127.0.0.1:9', smtpUrl: 'smtp://127.0.0.1:9' };
  return backend;
};
