import { parentPort, workerData } from 'node:worker_threads';
import { contentOf, type SentText } from './mailParts.ts';

parentPort?.postMessage(await contentOf(workerData as SentText), []);
