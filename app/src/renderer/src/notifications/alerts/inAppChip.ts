import type { NotificationRecord } from '@morvela/contract/notifications';
import { useSyncExternalStore } from 'react';
import { createListeners } from '../../realtime/listeners.ts';

export type InAppChip = {
  alert: NotificationRecord;
  /** Further new ones since the last chip went away. */
  more: number;
  onOpen: (id: string) => void;
};

const listeners = createListeners<[]>();
let chip: InAppChip | null = null;

const show = (next: InAppChip | null) => {
  chip = next;
  listeners.tell();
};

type Batch = { alerts: NotificationRecord[]; summaryCount: number; onOpen: InAppChip['onOpen'] };

/** The newest alert takes the place of the one before it, which counts on in the number beside it. */
export const showInAppAlerts = ({ alerts, summaryCount, onOpen }: Batch) => {
  const [alert, ...others] = alerts;
  if (!alert) return;
  const still = chip ? chip.more + 1 : 0;
  show({ alert, more: still + others.length + summaryCount, onOpen });
};

export const dismissInAppAlert = () => {
  if (chip) show(null);
};

export const useInAppChip = () => useSyncExternalStore(listeners.add, () => chip);
