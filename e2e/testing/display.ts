import { spawn } from 'node:child_process';
import { createInterface } from 'node:readline';

/** The screen that windows open on: the one there is, or else one in memory for the time of the tests. */
export const openDisplay = async () => {
  const noDisplay = { environment: {}, close: () => {} };
  if (process.platform !== 'linux' || process.env.DISPLAY) return noDisplay;
  // Without `-noreset` it begins anew when its last window closes, and on a busy machine turns away the next one.
  const options = ['-screen', '0', '1440x900x24', '-nolisten', 'tcp', '-noreset'];
  const server = spawn('Xvfb', ['-displayfd', '3', ...options], {
    stdio: ['ignore', 'ignore', 'ignore', 'pipe'],
  });
  const number = await new Promise<string>((resolve, reject) => {
    server.on('error', reject);
    createInterface({ input: server.stdio[3] as NodeJS.ReadableStream }).once('line', resolve);
  });
  return { environment: { DISPLAY: `:${number}` }, close: () => void server.kill() };
};
