import type { BrowserWindow } from 'electron';

/** Starts the host's error reports, when the build names a place to send them to. */
export const startErrorReporting = () => {};

export const reportWindowProblems = (_window: BrowserWindow) => {};

/** Reports an error that was caught; `source` names the area it comes from. */
export const captureMainError = (
  _error: unknown,
  _context: { source: string } & Record<string, unknown>,
) => {};
