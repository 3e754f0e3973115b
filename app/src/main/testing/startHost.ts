import { vi } from 'vitest';
import type * as Recording from '../../../../shell/src/recording.ts';

type Start = {
  platform?: NodeJS.Platform;
  args?: string[];
  isDevelopmentRun?: boolean;
  /** What the desktop runtime answers, by the name of the call. */
  answers?: Record<string, unknown>;
};

/** The desktop runtime as the tests see it, on a system of their choice. */
export const recordDesktop = async ({
  platform = 'linux',
  args = [],
  isDevelopmentRun,
  answers,
}: Start = {}) => {
  vi.resetModules();
  vi.stubGlobal('IS_DEVELOPMENT_RUN', isDevelopmentRun === true);
  vi.spyOn(process, 'platform', 'get').mockReturnValue(platform);
  vi.spyOn(process, 'argv', 'get').mockReturnValue(['node', 'host', ...args]);
  const recording = (await import('electron')) as unknown as typeof Recording;
  Object.assign(recording.desktop.answers, {
    'app.requestSingleInstanceLock': true,
    'app.getVersion': '1.0.24',
    'app.getLoginItemSettings': { wasOpenedAtLogin: false },
    ...answers,
  });
  return recording;
};

/** Runs the whole host, up to its main window. */
export const startHost = async (start?: Start) => {
  const recording = await recordDesktop(start);
  await import('../index.ts');
  recording.app.emit('ready');
  return recording;
};
