import { Worker } from 'node:worker_threads';
import { badRequest, tooManyRequests } from '../http/refusals.ts';

const MOST_AT_ONCE = 2;
/** Of one person. */
const MOST_WAITING = 10;
const LONGEST_MS = 20_000;
const MOST_HEAP_MB = 512;
/** What a thread unpacks lies outside of its heap, so the whole process is watched. */
const MOST_GROWTH_BYTES = 700 * 1024 * 1024;
const WATCH_MS = 100;

/** The people whose files are being read. Each has one thread at most, so nobody takes them all. */
const reading = new Set<string>();
let waiting: { userId: string; begin: () => void }[] = [];

/**
 * Runs a worker on a file that anybody may have made, and answers the one message that it posts. Nobody waits for a large
 * file so, and a malicious one ends in its thread.
 */
export const readInThread = async <Result>(
  { userId }: { userId: string },
  worker: URL,
  file: unknown,
): Promise<Result> => {
  if (waiting.filter(other => other.userId === userId).length >= MOST_WAITING)
    throw tooManyRequests('Many files are being read right now. Please try again in a moment.');
  await new Promise<void>(begin => {
    waiting.push({ userId, begin });
    beginNext();
  });
  try {
    return await runWorker<Result>(worker, file);
  } finally {
    reading.delete(userId);
    beginNext();
  }
};

const beginNext = () => {
  const next = reading.size < MOST_AT_ONCE && waiting.find(({ userId }) => !reading.has(userId));
  if (!next) return;
  waiting = waiting.filter(other => other !== next);
  reading.add(next.userId);
  next.begin();
};

const runWorker = async <Result>(url: URL, file: unknown) => {
  const worker = new Worker(url, {
    workerData: file,
    resourceLimits: { maxOldGenerationSizeMb: MOST_HEAP_MB },
  });
  const { promise, resolve, reject } = Promise.withResolvers<Result>();
  const [startedAt, memoryBefore] = [Date.now(), process.memoryUsage.rss()];
  const isTooMuch = () =>
    Date.now() - startedAt > LONGEST_MS || process.memoryUsage.rss() - memoryBefore > MOST_GROWTH_BYTES;
  const watching = setInterval(() => {
    if (isTooMuch()) reject(badRequest('This file is too large or too complicated to be read.'));
  }, WATCH_MS);
  worker.once('message', resolve);
  worker.once('error', error => reject(badRequest(reasonOf(error))));
  worker.once('exit', () => reject(badRequest(UNREADABLE)));
  try {
    return await promise;
  } finally {
    clearInterval(watching);
    await worker.terminate();
  }
};

const UNREADABLE = 'This file could not be read. It may be damaged.';

const reasonOf = (error: unknown) =>
  error instanceof Error && error.name === 'PasswordException'
    ? 'This file is protected by a password, so it could not be read.'
    : UNREADABLE;
