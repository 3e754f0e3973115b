import type { BrowserWindow } from 'electron';
import { OAUTH_CHANNELS, type HostRequests } from '../shared/hostChannels.ts';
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

export const registerOAuthIpc = () => refuseForNow(...Object.values(OAUTH_CHANNELS));

/** Whether this start follows an update that was installed while nobody was looking. */
export const consumeSilentRelaunchMarker = () => false;
export const initAutoUpdates = (_window: BrowserWindow) => answerWithoutUpdates();
