import { execFile } from 'node:child_process';
import { join } from 'node:path';
import { promisify } from 'node:util';
import { compare } from '../compare.ts';
import type { Figure } from '../figure.ts';
import { addFirm, headersOf, servers } from '../servers.ts';

const LOAD = join(import.meta.dirname, '../load.ts');
const RUN_MS = 1000;
const NOTHING = '/api/bench/nothing';

/** Answers for each second, to two programs that ask at each address. */
const answersPerSecond = async (urls: string[], headers: Record<string, string> = {}) => {
  const lines = Object.entries(headers).map(([name, value]) => `${name}: ${value}`);
  const run = (url: string) => promisify(execFile)(process.execPath, [LOAD, url, String(RUN_MS), ...lines]);
  const outputs = await Promise.all([...urls, ...urls].map(run));
  return outputs.reduce((sum, { stdout }) => sum + Number(stdout), 0) / (RUN_MS / 1000);
};

export const requests: Figure = {
  name: 'requests',
  what: 'Requests of a signed-in person, beside those to a bare HTTP server',
  unit: '/s',
  goal: { atLeast: 0.5 },
  measure: async () => {
    const { backend, bare } = await servers();
    const headers = headersOf(await addFirm(backend, 2));
    return compare(
      () => answersPerSecond([`${backend}${NOTHING}`], headers),
      () => answersPerSecond([bare]),
    );
  },
};

export const processes: Figure = {
  name: 'processes',
  what: 'Requests of a signed-in person to two processes, beside those to one',
  unit: '/s',
  goal: { atLeast: 1.7 },
  measure: async () => {
    const { backend, startSecond } = await servers();
    const headers = headersOf(await addFirm(backend, 2));
    const [first, second] = [`${backend}${NOTHING}`, `${await startSecond()}${NOTHING}`];
    return compare(
      () => answersPerSecond([first, second], headers),
      () => answersPerSecond([first], headers),
    );
  },
};
