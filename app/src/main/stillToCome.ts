import type { BrowserWindow } from 'electron';
import {
  ACTIVITY_CHANNELS,
  ASSET_CHANNELS,
  FS_CHANNELS,
  LOGIN_ITEM_CHANNELS,
  NOTIFICATION_CHANNELS,
  OAUTH_CHANNELS,
  type HostRequests,
} from '../shared/hostChannels.ts';
import { answerWithoutUpdates } from './developmentUpdates.ts';
import { answer } from './ipc.ts';

/*
 * The places of the host's services that are not built yet. Whoever builds one writes it in a file of its own,
 * imports that in index.ts and deletes its line here.
 */

export const refuseForNow = (...channels: (keyof HostRequests)[]) => {
  for (const channel of channels) {
    answer(channel, () => {
      throw new Error(`This version cannot answer ${channel} yet`);
    });
  }
};

export const registerAssetViewerIpc = () => refuseForNow(...Object.values(ASSET_CHANNELS));
export const registerOAuthIpc = () => refuseForNow(...Object.values(OAUTH_CHANNELS));
export const registerFsIpc = () => refuseForNow(...Object.values(FS_CHANNELS));
export const registerActivityIpc = () => refuseForNow(...Object.values(ACTIVITY_CHANNELS));
export const registerNotificationIpc = () =>
  refuseForNow(
    NOTIFICATION_CHANNELS.show,
    NOTIFICATION_CHANNELS.isSupported,
    NOTIFICATION_CHANNELS.openSettings,
  );
export const registerWindowControlIpc = () => refuseForNow('window:focus', 'window:set-attention');
export const registerLoginItemIpc = () => refuseForNow(...Object.values(LOGIN_ITEM_CHANNELS));

/** Whether this start follows an update that was installed while nobody was looking. */
export const consumeSilentRelaunchMarker = () => false;
export const initAutoUpdates = (_window: BrowserWindow) => answerWithoutUpdates();

export const createAppTray = (_iconPath: string) => {};
