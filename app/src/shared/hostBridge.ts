import type {
  ActivityWindow,
  DesktopNotificationPayload,
  GoogleSignInResult,
  LoginItemState,
  OAuthConsentResult,
  ResumeSignal,
  SystemIdleState,
  UpdateState,
} from './hostChannels.ts';

type Unsubscribe = () => void;

/** The screens' only way into the host. */
export type HostBridge = {
  auth: {
    getToken: () => Promise<string | null>;
    saveToken: (token: string) => Promise<void>;
    clearToken: () => Promise<void>;
    googleSignIn: () => Promise<GoogleSignInResult>;
    cancelGoogleSignIn: () => Promise<void>;
  };
  assets: {
    openViewer: (url: string) => Promise<void>;
    downloadFile: (url: string) => Promise<void>;
  };
  oauth: {
    openWindow: (oauthUrl: string, redirectUri: string) => Promise<OAuthConsentResult>;
    openBrowser: (oauthUrl: string) => Promise<OAuthConsentResult>;
    cancelBrowser: () => Promise<void>;
  };
  updates: {
    onStatus: (callback: (state: UpdateState) => void) => Unsubscribe;
    getState: () => Promise<UpdateState>;
    restart: () => Promise<void>;
    checkForUpdates: () => Promise<UpdateState>;
    setOnCall: (isOnCall: boolean) => void;
    /** Lasts as long as the page: call it once, at start. */
    answerUnsavedQuery: (hasUnsaved: () => boolean) => void;
  };
  app: {
    getVersion: () => Promise<string>;
    getOpenAtLogin: () => Promise<LoginItemState>;
    setOpenAtLogin: (enabled: boolean) => Promise<LoginItemState>;
    setBadgeCount: (count: number) => Promise<void>;
    onSystemResumed: (callback: (signal: ResumeSignal) => void) => Unsubscribe;
  };
  fs: {
    /** Answers the saved path, or null when the user cancelled. */
    saveFile: (name: string, data: Uint8Array) => Promise<string | null>;
    showItemInFolder: (path: string) => Promise<void>;
  };
  activity: {
    start: (idleThresholdSeconds: number) => Promise<void>;
    stop: () => Promise<void>;
    collect: () => Promise<ActivityWindow | null>;
    idleState: (thresholdSeconds: number) => Promise<SystemIdleState>;
  };
  window: {
    setTitleBarOverlayDimmed: (dimmed: boolean) => Promise<void>;
    focus: () => Promise<void>;
    setAttention: (active: boolean) => Promise<void>;
    /** Its user closed the window. The page lives on, out of sight. */
    onClosed: (callback: () => void) => Unsubscribe;
  };
  clipboard: {
    writeText: (text: string) => Promise<void>;
  };
  notifications: {
    show: (payload: DesktopNotificationPayload) => Promise<boolean>;
    isSupported: () => Promise<boolean>;
    openSettings: () => Promise<boolean>;
    onClicked: (callback: (id: string) => void) => Unsubscribe;
  };
};

/** What a page may find: in a browser there is no host, and an older host lacks newer methods. */
export type AvailableHostBridge = { [Area in keyof HostBridge]?: Partial<HostBridge[Area]> };

declare global {
  // An interface, since it adds to the browser's own.
  interface Window {
    api?: AvailableHostBridge;
  }
}
