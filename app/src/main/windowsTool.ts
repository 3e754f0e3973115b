import { win32 } from 'node:path';

/** A program of the system by its full path, so that none of the same name elsewhere can take its place. */
export const windowsTool = (name: string) =>
  win32.join(process.env.SystemRoot ?? 'C:\\Windows', 'System32', name);
