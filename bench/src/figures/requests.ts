import { execFile } from 'node:child_process';
import { join } from 'node:path';
import { promisify } from 'node:util';
import { compare } from '../compare.ts';
import type { Figure } from '../figure.ts';
import { addFirm, headersOf, servers } from '../servers.ts';

const LOAD = join(import.meta.dirname, '../load.ts');
const RUN_MS = 1000;

/** Answers for each second, to two programs that ask. */
const answersPerSecond = async (url: string, headers: Record<string, string> = {}) => {
  const lines = Object.entries(headers).map(([name, value]) => `${name}: ${value}`);
  const run = () => promisify(execFile)(process.execPath, [LOAD, url, String(RUN_MS), ...lines]);
  const outputs = await Promise.all([run(), run()]);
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
      () => answersPerSecond(`${backend}/api/bench/nothing`, headers),
      () => answersPerSecond(bare),
    );
  },
};
