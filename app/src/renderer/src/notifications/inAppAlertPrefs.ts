import { useSyncExternalStore } from 'react';
import { createListeners } from '../realtime/listeners.ts';
import { isRecord } from '../requests/isRecord.ts';

/** How this computer tells of new things while its person works in the application. */
export type InAppAlertPrefs = { enabled: boolean; sound: boolean };

const STORAGE_KEY = 'morvela.notifications.inApp';

const listeners = createListeners<[]>();
let prefs: InAppAlertPrefs | undefined;

const read = (): InAppAlertPrefs => {
  let kept: unknown;
  try {
    kept = JSON.parse(localStorage.getItem(STORAGE_KEY) ?? '{}');
  } catch {
    // What cannot be read counts as never chosen.
  }
  const { enabled, sound } = isRecord(kept) ? kept : {};
  return { enabled: enabled !== false, sound: sound !== false };
};

export const getInAppAlertPrefs = () => (prefs ??= read());

export const setInAppAlertPrefs = (change: Partial<InAppAlertPrefs>) => {
  prefs = { ...getInAppAlertPrefs(), ...change };
  try {
    localStorage.setItem(STORAGE_KEY, JSON.stringify(prefs));
  } catch {
    // It holds for as long as this window is open.
  }
  listeners.tell();
};

export const useInAppAlertPrefs = () => useSyncExternalStore(listeners.add, getInAppAlertPrefs);
