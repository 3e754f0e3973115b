import { EventEmitter } from 'node:events';

/** The browser has no place in the tray. */
export class Tray extends EventEmitter {
  setToolTip() {}
  setContextMenu() {}
}

export const nativeImage = { createFromPath: () => ({ resize: () => ({}) }) };
