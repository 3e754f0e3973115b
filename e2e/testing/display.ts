import { spawn } from 'node:child_process';
import { createInterface } from 'node:readline';

/** The screen that windows open on: the one there is, or else one in memory for the time of the tests. */
export const openDisplay = async () => {
  const noDisplay = { environment: {}, close: () => {} };
  if (process.platform !== 'linux' || process.env.DISPLAY) return noDisplay;
  const server = spawn('Xvfb', ['-displayfd', '3', '-screen', '0', '1440x900x24', '-nolisten', 'tcp'], {
    stdio: ['ignore', 'ignore', 'ignore', 'pipe'],
  });
  const number = await new Promise<string>((resolve, reject) => {
    server.on('error', reject);
    createInterface({ input: server.stdio[3] as NodeJS.ReadableStream }).once('line', resolve);
  });
  return { environment: { DISPLAY: `:${number}` }, close: () => void server.kill() };
};
