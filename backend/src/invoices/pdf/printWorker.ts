import { parentPort } from 'node:worker_threads';
import { printInvoice } from './printInvoice.ts';
import type { PrintAnswer, PrintOrder } from './printInThread.ts';

const print = async ({ id, invoice }: PrintOrder): Promise<PrintAnswer> => {
  try {
    return { id, pdf: await printInvoice(invoice) };
  } catch (error) {
    return { id, error };
  }
};

parentPort?.on('message', (order: PrintOrder) => {
  void print(order).then(answer => parentPort?.postMessage(answer, []));
});
