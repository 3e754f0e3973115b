import { readInThread } from '../../files/readInThread.ts';
import type { SentFile } from './textOfFile.ts';

const WORKER = new URL('./extractionWorker.ts', import.meta.url);

export const extractText = (file: SentFile) => readInThread<string>(WORKER, file);
