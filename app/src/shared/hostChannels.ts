/**
 * Every channel between screens and host, once: its name, what it carries and what it answers. The compiler
 * finds the handler in `main/` and the method in `bridge/` that belong to it.
 */

export const AUTH_CHANNELS = {
  getToken: 'auth:get-token',
  saveToken: 'auth:save-token',
  clearToken: 'auth:clear-token',
  googleSignIn: 'auth:google-sign-in',
  cancelGoogleSignIn: 'auth:google-cancel',
} as const;

export const ASSET_CHANNELS = {
  openViewer: 'assets:open-viewer',
  downloadFile: 'assets:download-file',
} as const;

export const OAUTH_CHANNELS = {
  openWindow: 'oauth:open-window',
  openBrowser: 'oauth:open-browser',
  cancelBrowser: 'oauth:cancel-browser',
} as const;

export const UPDATE_CHANNELS = {
  restart: 'update:restart',
  check: 'update:check',
  status: 'update:status',
  state: 'update:state',
  setOnCall: 'update:set-on-call',
} as const;

export const SILENT_INSTALL_CHANNELS = {
  unsavedQuery: 'update:unsaved-query',
  unsavedReply: 'update:unsaved-reply',
} as const;

export const FS_CHANNELS = {
  saveFile: 'fs:save-file',
  showItemInFolder: 'fs:show-item-in-folder',
} as const;

export const ACTIVITY_CHANNELS = {
  start: 'activity:start',
  stop: 'activity:stop',
  collect: 'activity:collect',
  idleState: 'activity:idle-state',
} as const;

export const NOTIFICATION_CHANNELS = {
  show: 'notifications:show',
  clicked: 'notifications:clicked',
  isSupported: 'notifications:is-supported',
  openSettings: 'notifications:open-settings',
} as const;

export const LOGIN_ITEM_CHANNELS = {
  get: 'app:get-open-at-login',
  set: 'app:set-open-at-login',
} as const;

export const APP_SIGNAL_CHANNELS = {
  setBadgeCount: 'app:set-badge-count',
  systemResumed: 'app:system-resumed',
} as const;

export type UpdateStatus =
  | 'idle'
  | 'checking'
  | 'available'
  | 'not-available'
  | 'downloading'
  | 'downloaded'
  | 'error';
export type UpdateState = { status: UpdateStatus; version: string | null };

/** `sleptMs` is null when the machine woke without having been seen to fall asleep. */
export type ResumeSignal = { reason: 'resume'; sleptMs: number | null } | { reason: 'unlock' };

/** Start and end are ISO 8601 texts in UTC, with milliseconds. */
export type ActivityWindow = {
  windowStartedAt: string;
  windowEndedAt: string;
  activeSeconds: number;
  idleSeconds: number;
};

export type SystemIdleState = 'active' | 'idle' | 'locked' | 'unknown';

export type OAuthConsentResult = { success: true; callbackUrl: string } | { success: false; error: string };
export type GoogleSignInResult = { success: true; idToken: string } | { success: false; error: string };

/** `id` has 1 to 64 UTF-16 units and comes back when the notification is clicked. */
export type DesktopNotificationPayload = { id: string; title: string; body?: string };

export type LoginItemState = { supported: boolean; enabled: boolean };

/** The page asks and gets the handler's answer, or its failure. */
export type HostRequests = {
  [AUTH_CHANNELS.getToken]: () => string | null;
  [AUTH_CHANNELS.saveToken]: (token: string) => void;
  [AUTH_CHANNELS.clearToken]: () => void;
  [AUTH_CHANNELS.googleSignIn]: () => GoogleSignInResult;
  [AUTH_CHANNELS.cancelGoogleSignIn]: () => void;
  [ASSET_CHANNELS.openViewer]: (url: string) => void;
  [ASSET_CHANNELS.downloadFile]: (url: string) => void;
  [OAUTH_CHANNELS.openWindow]: (oauthUrl: string, redirectUri: string) => OAuthConsentResult;
  [OAUTH_CHANNELS.openBrowser]: (oauthUrl: string) => OAuthConsentResult;
  [OAUTH_CHANNELS.cancelBrowser]: () => void;
  [UPDATE_CHANNELS.restart]: () => void;
  [UPDATE_CHANNELS.check]: () => UpdateState;
  [UPDATE_CHANNELS.state]: () => UpdateState;
  [FS_CHANNELS.saveFile]: (name: string, data: Uint8Array) => string | null;
  [FS_CHANNELS.showItemInFolder]: (path: string) => void;
  [ACTIVITY_CHANNELS.start]: (idleThresholdSeconds: number) => void;
  [ACTIVITY_CHANNELS.stop]: () => void;
  [ACTIVITY_CHANNELS.collect]: () => ActivityWindow | null;
  [ACTIVITY_CHANNELS.idleState]: (thresholdSeconds: number) => SystemIdleState;
  [NOTIFICATION_CHANNELS.show]: (payload: DesktopNotificationPayload) => boolean;
  [NOTIFICATION_CHANNELS.isSupported]: () => boolean;
  [NOTIFICATION_CHANNELS.openSettings]: () => boolean;
  [LOGIN_ITEM_CHANNELS.get]: () => LoginItemState;
  [LOGIN_ITEM_CHANNELS.set]: (enabled: boolean) => LoginItemState;
  [APP_SIGNAL_CHANNELS.setBadgeCount]: (count: number) => void;
  'app:get-version': () => string;
  'window:set-title-bar-overlay': (overlay: { dimmed: boolean }) => void;
  'window:focus': () => void;
  'window:set-attention': (attention: { active: boolean }) => void;
  'clipboard:write-text': (text: string) => void;
};

/** The page tells the host something and gets no answer. */
export type PageMessages = {
  [UPDATE_CHANNELS.setOnCall]: (isOnCall: boolean) => void;
  [SILENT_INSTALL_CHANNELS.unsavedReply]: (requestId: string, hasUnsaved: boolean) => void;
};

/** The host tells a page something; each carries one value. */
export type HostEvents = {
  [UPDATE_CHANNELS.status]: UpdateState;
  [SILENT_INSTALL_CHANNELS.unsavedQuery]: string;
  [NOTIFICATION_CHANNELS.clicked]: string;
  [APP_SIGNAL_CHANNELS.systemResumed]: ResumeSignal;
  'window:closed': null;
};
