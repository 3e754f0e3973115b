import type { Readable } from 'node:stream';
import { settings } from '../settings.ts';
import { inFolder } from './inFolder.ts';

/** Both ends count, as in a request for a part. */
export type Part = { start: number; end: number };

/** Keeps the bytes of files, each under an id and nothing else: what people call them never becomes part of a path. */
export type FileStore = {
  /** Whole or not at all, and never in the place of others. */
  write: (id: string, bytes: Readable) => Promise<void>;
  /**
   * How long the file is; null if not all of it has come. From now on it cannot change any more. What windows sent
   * themselves must have the announced size.
   */
  settle: (id: string, announcedSize: number) => Promise<number | null>;
  read: (id: string, part?: Part) => Promise<Readable>;
  remove: (id: string) => Promise<void>;
  /** Where windows send and fetch the bytes themselves; null where these go through the backend. */
  direct: DirectAddresses | null;
};

type DirectAddresses = {
  /** Takes this many bytes of this type, and nothing else. */
  forSending: (id: string, file: { size: number; mimeType: string }) => Promise<string>;
  forReading: (id: string, headers: { type: string; disposition: string }) => Promise<string>;
  /** Forgets what was sent and never settled. */
  removeLeftovers: (before: Date) => Promise<void>;
};

let opened: FileStore | undefined;

export const openFileStore = async () => {
  opened = settings.fileStoreUrl
    ? await (await import('./inBucket.ts')).inBucket(settings.fileStoreUrl)
    : inFolder;
};

export const fileStore = () => {
  if (!opened) throw new Error('The file store is not open');
  return opened;
};
