import { hookupIpc } from '@sentry/electron/preload-namespaced';
import { contextBridge, ipcRenderer, type IpcRendererEvent } from 'electron';
import { hasScreenReports } from '../shared/buildSettings.ts';
import type { HostBridge } from '../shared/hostBridge.ts';
import type { HostEvents, HostRequests, PageMessages } from '../shared/hostChannels.ts';

const ask = <Channel extends keyof HostRequests>(
  channel: Channel,
  ...args: Parameters<HostRequests[Channel]>
): Promise<ReturnType<HostRequests[Channel]>> => ipcRenderer.invoke(channel, ...args);

const send = <Channel extends keyof PageMessages>(
  channel: Channel,
  ...args: Parameters<PageMessages[Channel]>
) => ipcRenderer.send(channel, ...args);

const subscribe = <Channel extends keyof HostEvents>(
  channel: Channel,
  callback: (value: HostEvents[Channel]) => void,
) => {
  // The event itself would give the page a way to every channel.
  const listener = (_event: IpcRendererEvent, value: HostEvents[Channel]) => callback(value);
  ipcRenderer.on(channel, listener);
  return () => {
    ipcRenderer.off(channel, listener);
  };
};

const api: HostBridge = {
  auth: {
    getToken: () => ask('auth:get-token'),
    saveToken: token => ask('auth:save-token', token),
    clearToken: () => ask('auth:clear-token'),
    googleSignIn: () => ask('auth:google-sign-in'),
    cancelGoogleSignIn: () => ask('auth:google-cancel'),
  },
  assets: {
    openViewer: url => ask('assets:open-viewer', url),
    downloadFile: url => ask('assets:download-file', url),
  },
  oauth: {
    openWindow: (oauthUrl, redirectUri) => ask('oauth:open-window', oauthUrl, redirectUri),
    openBrowser: oauthUrl => ask('oauth:open-browser', oauthUrl),
    cancelBrowser: () => ask('oauth:cancel-browser'),
  },
  updates: {
    onStatus: callback => subscribe('update:status', callback),
    getState: () => ask('update:state'),
    restart: () => ask('update:restart'),
    checkForUpdates: () => ask('update:check'),
    setOnCall: isOnCall => send('update:set-on-call', isOnCall),
    answerUnsavedQuery: hasUnsaved => {
      subscribe('update:unsaved-query', requestId => send('update:unsaved-reply', requestId, hasUnsaved()));
    },
  },
  app: {
    getVersion: () => ask('app:get-version'),
    getOpenAtLogin: () => ask('app:get-open-at-login'),
    setOpenAtLogin: enabled => ask('app:set-open-at-login', enabled),
    setBadgeCount: count => ask('app:set-badge-count', count),
    onSystemResumed: callback => subscribe('app:system-resumed', callback),
  },
  fs: {
    saveFile: (name, data) => ask('fs:save-file', name, data),
    showItemInFolder: path => ask('fs:show-item-in-folder', path),
  },
  activity: {
    start: idleThresholdSeconds => ask('activity:start', idleThresholdSeconds),
    stop: () => ask('activity:stop'),
    collect: () => ask('activity:collect'),
    idleState: thresholdSeconds => ask('activity:idle-state', thresholdSeconds),
  },
  window: {
    setTitleBarOverlayDimmed: dimmed => ask('window:set-title-bar-overlay', { dimmed }),
    focus: () => ask('window:focus'),
    setAttention: active => ask('window:set-attention', { active }),
    onClosed: callback => subscribe('window:closed', () => callback()),
  },
  clipboard: {
    writeText: text => ask('clipboard:write-text', text),
  },
  notifications: {
    show: payload => ask('notifications:show', payload),
    isSupported: () => ask('notifications:is-supported'),
    openSettings: () => ask('notifications:open-settings'),
    onClicked: callback => subscribe('notifications:clicked', callback),
  },
};

contextBridge.exposeInMainWorld('api', api);

// The reports of the screens' errors leave through the host.
if (hasScreenReports) hookupIpc();
