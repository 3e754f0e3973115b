import { mkdtemp } from 'node:fs/promises';
import { join } from 'node:path';
import { features } from '../features.ts';
import type { App } from '../http/app.ts';
import { registeredJobs } from '../jobs/jobs.ts';
import { settings } from '../settings.ts';
import { type Backend, startBackend } from '../startBackend.ts';
import { aDatabase } from './aDatabase.ts';
import { registerTestJob } from './aJob.ts';

/** Who is asking, as a rule would see them: for tests of what comes before the rules. */
const probeRoutes = (app: App) => {
  app.get('/probe', { config: { right: 'member' } }, async ({ member }) => ({ data: member }));
  app.get('/probe/tasks', { config: { right: ['tasks:view.all', 'tasks:view.assigned'] } }, async () => ({
    data: [],
  }));
};

/** It is for all firms, and would come in the middle of any test. Those that want it call it. */
const withoutTimedWork = () => {
  for (const [name, job] of registeredJobs) if ('when' in job) registeredJobs.delete(name);
};

let started: Promise<Backend> | undefined;

/** The backend that the tests of this worker share, on a free port, with a database and a folder of its own. */
export const testBackend = () => {
  started ??= start();
  return started;
};

const start = async () => {
  features.push(probeRoutes, registerTestJob, withoutTimedWork);
  const { url: databaseUrl } = await aDatabase(process.env.MORVELA_TEST_TEMPLATE);
  const dataFolder = await mkdtemp(join(process.env.MORVELA_TEST_FOLDER ?? '', 'backend-'));
  const backend = await startBackend({ port: 0, databaseUrl, dataFolder, hasDemoData: false });
  // Whoever wants a mail server has one of their own; nobody's is asked by accident.
  settings.mailboxes.yahoo = { imapUrl: 'imap://127.0.0.1:9', smtpUrl: 'smtp://127.0.0.1:9' };
  return backend;
};
