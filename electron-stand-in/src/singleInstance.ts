import { createHash } from 'node:crypto';
import { rmSync } from 'node:fs';
import { connect, createServer } from 'node:net';
import { join } from 'node:path';

/** Where the running application listens for further starts: a named pipe on Windows, else a socket. */
const meetingPoint = (dataFolder: string) =>
  process.platform === 'win32'
    ? `\\\\.\\pipe\\morvela-${createHash('sha256').update(dataFolder).digest('hex')}`
    : join(dataFolder, 'instance.sock');

/** Finds the application that runs already with the same data, and gives a way to wake it. */
export const findRunning = (dataFolder: string) =>
  new Promise<{ wake: () => void; hasEnded: () => boolean } | null>(resolve => {
    const socket = connect(meetingPoint(dataFolder));
    socket.once('data', processId => {
      socket.unref();
      resolve({
        wake: () => socket.end('wake'),
        // The system is asked as well: it knows at once, the socket only when this process gets to it.
        hasEnded: () => socket.destroyed || !isRunning(Number(processId)),
      });
    });
    socket.on('error', () => {});
    socket.on('close', () => resolve(null));
  });

const isRunning = (processId: number) => {
  try {
    return process.kill(processId, 0);
  } catch {
    return false;
  }
};

/** Calls back whenever the application is started again. */
export const listenForStarts = (dataFolder: string, onStart: () => void) => {
  const path = meetingPoint(dataFolder);
  // What a killed application leaves behind would keep the next one from listening.
  if (process.platform !== 'win32') rmSync(path, { force: true });
  const server = createServer(socket => {
    socket.on('data', onStart).on('error', () => {});
    socket.write(String(process.pid));
  });
  server.on('error', error => console.error('A second start will not find this one:', error.message));
  server.listen(path).unref();
};
