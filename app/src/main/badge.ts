import { app } from 'electron';
import { APP_SIGNAL_CHANNELS } from '../shared/hostChannels.ts';
import { answer } from './ipc.ts';
import { setTrayUnread } from './tray.ts';

const MAX_BADGE_COUNT = 9999;

export const toBadgeCount = (value: unknown) =>
  Number.isInteger(value) && Number(value) >= 0 ? Math.min(Number(value), MAX_BADGE_COUNT) : null;

export const registerBadgeIpc = () =>
  answer(APP_SIGNAL_CHANNELS.setBadgeCount, (_page, value) => {
    const count = toBadgeCount(value);
    if (count === null) return;
    app.setBadgeCount(count);
    setTrayUnread(count);
  });
