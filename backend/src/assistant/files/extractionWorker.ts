import { parentPort, workerData } from 'node:worker_threads';
import { type SentFile, textOfFile } from './textOfFile.ts';

parentPort?.postMessage(await textOfFile(workerData as SentFile), []);
