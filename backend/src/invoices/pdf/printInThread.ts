import { Worker } from 'node:worker_threads';
import type { PrintedInvoice } from './printedInvoice.ts';

export type PrintOrder = { id: number; invoice: PrintedInvoice };
export type PrintAnswer = { id: number; pdf: Uint8Array } | { id: number; error: unknown };

const WORKER = new URL('./printWorker.ts', import.meta.url);

const orders = new Map<number, PromiseWithResolvers<Uint8Array>>();
let lastId = 0;
let thread: Worker | undefined;

/** A long invoice takes a second of computing, which no other request should wait for. The thread keeps its fonts. */
export const printInThread = (invoice: PrintedInvoice) => {
  thread ??= startThread();
  const order: PrintOrder = { id: ++lastId, invoice };
  const answer = Promise.withResolvers<Uint8Array>();
  orders.set(order.id, answer);
  thread.postMessage(order, []);
  return answer.promise;
};

const startThread = () => {
  const started = new Worker(WORKER);
  started.unref();
  started.on('message', (answer: PrintAnswer) => {
    const order = orders.get(answer.id);
    orders.delete(answer.id);
    if ('pdf' in answer) order?.resolve(answer.pdf);
    else order?.reject(answer.error);
  });
  started.on('error', giveUp);
  started.on('exit', () => giveUp(new Error('The thread that prints has ended')));
  return started;
};

/** The next order gets a new thread. */
const giveUp = (reason: unknown) => {
  thread = undefined;
  for (const { reject } of orders.values()) reject(reason);
  orders.clear();
};
