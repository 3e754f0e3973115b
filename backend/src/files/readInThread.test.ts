import { expect, test } from 'vitest';
import { readInThread } from './readInThread.ts';

const SLOW = `import { parentPort } from 'node:worker_threads'; setTimeout(() => parentPort.postMessage(0), 100)`;

test('whoever sends too many files keeps nobody else waiting', async () => {
  const worker = new URL(`data:text/javascript,${encodeURIComponent(SLOW)}`);
  const done: string[] = [];
  const read = (userId: string) => readInThread({ userId }, worker, null).then(() => done.push(userId));
  const sent = await Promise.allSettled([...Array.from({ length: 12 }, () => read('many')), read('one')]);
  expect(sent.filter(({ status }) => status === 'rejected')).toHaveLength(1);
  expect(done.indexOf('one')).toBeLessThan(6);
  expect(done).toHaveLength(12);
});
