import { randomUUID } from 'node:crypto';
import { powerMonitor, type BrowserWindow } from 'electron';
import {
  SILENT_INSTALL_CHANNELS,
  UPDATE_CHANNELS,
  type SystemIdleState,
  type UpdateStatus,
} from '../shared/hostChannels.ts';
import { listen, tell } from './ipc.ts';

const IDLE_INSTALL_AFTER_SECONDS = 900;
const IDLE_INSTALL_POLL_MS = 60_000;
const UNSAVED_QUERY_TIMEOUT_MS = 5000;

type Situation = {
  status: UpdateStatus;
  isWindowVisible: boolean;
  isOnCall: boolean;
  idleState: SystemIdleState;
};

export const canInstallSilently = ({ status, isWindowVisible, isOnCall, idleState }: Situation) =>
  status === 'downloaded' &&
  !isWindowVisible &&
  !isOnCall &&
  (idleState === 'idle' || idleState === 'locked');

type Watch = {
  window: BrowserWindow;
  getStatus: () => UpdateStatus;
  isOnCall: () => boolean;
  install: () => void;
};

/** Installs a finished download at the first minute in which nobody would notice. */
export const watchForSilentInstall = ({ window, getStatus, isOnCall, install }: Watch) => {
  let isWatching = true;
  let isAsking = false;
  const isReady = () =>
    isWatching &&
    !window.isDestroyed() &&
    canInstallSilently({
      status: getStatus(),
      isWindowVisible: window.isVisible() && !window.isMinimized(),
      isOnCall: isOnCall(),
      idleState: powerMonitor.getSystemIdleState(IDLE_INSTALL_AFTER_SECONDS),
    });
  const stop = () => {
    isWatching = false;
    clearInterval(timer);
  };
  const tryToInstall = async () => {
    if (window.isDestroyed()) stop();
    if (isAsking || !isReady()) return;
    isAsking = true;
    const wouldLoseText = await hasUnsavedInput(window);
    isAsking = false;
    // The person may have come back meanwhile.
    if (wouldLoseText || !isReady()) return;
    stop();
    install();
  };
  const timer = setInterval(() => void tryToInstall(), IDLE_INSTALL_POLL_MS);
  return stop;
};

/** Asks the screens whether a restart would lose typed text; without a clear no it would. */
export const hasUnsavedInput = ({ webContents }: BrowserWindow) =>
  new Promise<boolean>(resolve => {
    const requestId = randomUUID();
    const settle = (wouldLoseText: boolean) => {
      stopListening();
      clearTimeout(timer);
      resolve(wouldLoseText);
    };
    const stopListening = listen(SILENT_INSTALL_CHANNELS.unsavedReply, (page, id, hasUnsaved) => {
      if (page === webContents && id === requestId) settle(hasUnsaved !== false);
    });
    const timer = setTimeout(() => settle(true), UNSAVED_QUERY_TIMEOUT_MS);
    tell(webContents, SILENT_INSTALL_CHANNELS.unsavedQuery, requestId);
  });

/** Remembers whether a call rings or runs, for as long as the page that said so is there. */
export const trackCallState = ({ webContents }: BrowserWindow) => {
  let isOnCall = false;
  const forget = () => {
    isOnCall = false;
  };
  listen(UPDATE_CHANNELS.setOnCall, (page, value) => {
    if (page === webContents) isOnCall = value === true;
  });
  webContents.on('render-process-gone', forget);
  webContents.on('did-start-navigation', ({ isMainFrame, isSameDocument }) => {
    if (isMainFrame && !isSameDocument) forget();
  });
  return () => isOnCall;
};
