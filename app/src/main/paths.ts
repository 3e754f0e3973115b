import { join } from 'node:path';

const hostFolder = import.meta.dirname;

export const screensFolder = join(hostFolder, '..', 'renderer');
export const bridgeScript = join(hostFolder, '..', 'bridge', 'index.cjs');

/** The file on disk: the system reads it too, and cannot look into the packed application. */
export const icon = join(hostFolder, '..', '..', 'resources', 'icon.png').replace(
  'app.asar',
  'app.asar.unpacked',
);
