import { Worker } from 'node:worker_threads';
import type { PrintedInvoice } from './printedInvoice.ts';

export type PrintOrder = { id: number; invoice: PrintedInvoice };
export type PrintAnswer = { id: number; pdf: Uint8Array } | { id: number; error: unknown };

const WORKER = new URL('./printWorker.ts', import.meta.url);
const IDLE_MS = 5 * 60_000;

let printer: ReturnType<typeof startPrinter> | undefined;

/**
 * A long invoice takes a second of computing, which no other request should wait for. The thread keeps its fonts for the
 * next one, until there was none for a while.
 */
export const printInThread = (invoice: PrintedInvoice) => {
  printer ??= startPrinter();
  return printer.print(invoice);
};

const startPrinter = () => {
  const thread = new Worker(WORKER);
  thread.unref();
  const orders = new Map<number, PromiseWithResolvers<Uint8Array>>();
  let lastId = 0;

  /** The next order gets a new thread. */
  const retire = () => {
    if (printer === own) printer = undefined;
  };
  const end = (reason: unknown) => {
    retire();
    for (const { reject } of orders.values()) reject(reason);
    orders.clear();
  };
  const endIfIdle = () => {
    if (orders.size > 0) return;
    retire();
    void thread.terminate();
  };
  let idling = setTimeout(endIfIdle, IDLE_MS).unref();

  thread.on('message', (answer: PrintAnswer) => {
    const order = orders.get(answer.id);
    orders.delete(answer.id);
    if ('pdf' in answer) order?.resolve(answer.pdf);
    else order?.reject(answer.error);
  });
  thread.on('error', end);
  thread.on('exit', () => end(new Error('The thread that prints has ended')));

  const own = {
    print: (invoice: PrintedInvoice) => {
      clearTimeout(idling);
      idling = setTimeout(endIfIdle, IDLE_MS).unref();
      const order: PrintOrder = { id: ++lastId, invoice };
      const answer = Promise.withResolvers<Uint8Array>();
      orders.set(order.id, answer);
      thread.postMessage(order, []);
      return answer.promise;
    },
  };
  return own;
};
