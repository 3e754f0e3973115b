import type { BrowserWindow } from 'electron';
import { answerWithoutUpdates } from './developmentUpdates.ts';

/*
 * The places of the host's services that are not built yet. Whoever builds one writes it in a file of its own,
 * imports that in index.ts and deletes its line here.
 */

/** Whether this start follows an update that was installed while nobody was looking. */
export const consumeSilentRelaunchMarker = () => false;
export const initAutoUpdates = (_window: BrowserWindow) => answerWithoutUpdates();
