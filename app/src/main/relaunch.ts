import { readFileSync, rmSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { setTimeout as pause } from 'node:timers/promises';
import { app } from 'electron';
import { captureMainError } from './errorReporting.ts';

/* What a version leaves for the next one that an update starts. */

const RELAUNCH_MARKER = 'silent-update-relaunch.json';
const SILENT_RELAUNCH_MAX_AGE_MS = 10 * 60 * 1000;
const PREVIOUS_PROCESS = 'MORVELA_PREVIOUS_PROCESS';
/** On a busy machine a browser takes its time to end. Who gives up on it ends as well, and no window is left. */
const PREVIOUS_PROCESS_PATIENCE_MS = 60_000;

type SilentRelaunchMarker = { writtenAt: number; version: string };

const markerFile = () => join(app.getPath('userData'), RELAUNCH_MARKER);

const reportStep = (step: string, error: unknown) => captureMainError(error, { source: 'auto-update', step });

export const writeSilentRelaunchMarker = (version: string) => {
  const marker: SilentRelaunchMarker = { writtenAt: Date.now(), version };
  try {
    writeFileSync(markerFile(), JSON.stringify(marker));
  } catch (error) {
    reportStep('write-relaunch-marker', error);
  }
};

/** Whether this start follows an update that was installed while nobody was looking. */
export const consumeSilentRelaunchMarker = () => {
  let text;
  try {
    text = readFileSync(markerFile(), 'utf8');
  } catch {
    return false;
  }
  try {
    rmSync(markerFile(), { force: true });
  } catch (error) {
    reportStep('clear-relaunch-marker', error);
  }
  const marker = parseRelaunchMarker(text);
  return marker !== null && shouldRelaunchHidden(marker, app.getVersion(), Date.now());
};

export const parseRelaunchMarker = (raw: string): SilentRelaunchMarker | null => {
  try {
    const { writtenAt, version } = JSON.parse(raw) as Partial<Record<keyof SilentRelaunchMarker, unknown>>;
    const isValid = Number.isFinite(writtenAt) && typeof version === 'string' && version !== '';
    return isValid ? { writtenAt: writtenAt as number, version } : null;
  } catch {
    return null;
  }
};

export const shouldRelaunchHidden = (
  { writtenAt, version }: SilentRelaunchMarker,
  runningVersion: string,
  now: number,
) => version === runningVersion && now >= writtenAt && now - writtenAt <= SILENT_RELAUNCH_MAX_AGE_MS;

export const passOnToNextVersion = () => {
  process.env[PREVIOUS_PROCESS] = String(process.pid);
};

/** On Linux the updater starts the new version while this one still ends; both would want the same data. */
export const previousVersionEnded = async () => {
  const previous = Number(process.env[PREVIOUS_PROCESS]);
  if (!previous) return;
  delete process.env[PREVIOUS_PROCESS];
  const patience = AbortSignal.timeout(PREVIOUS_PROCESS_PATIENCE_MS);
  while (isRunning(previous) && !patience.aborted) await pause(50);
};

const isRunning = (processId: number) => {
  try {
    return process.kill(processId, 0);
  } catch {
    return false;
  }
};
