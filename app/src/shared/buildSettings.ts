export type ScreenSettings = {
  environment: string;
  /** The backend's origin; its API stands under `/api`. */
  backendUrl: string;
  socketUrl: string;
  /** A Firebase project. Without one, the backend's own identity service at `localServiceUrl` takes its place. */
  identity: {
    apiKey: string;
    authDomain: string;
    projectId: string;
    appId: string;
    localServiceUrl: string | null;
  };
  sentryDsn: string;
  huddlesEnabled: boolean;
  circleEnabled: boolean;
  /** Where speech is written down while it is spoken. */
  speechUrl: string;
  /** Further origins that the page may talk to: object storage, call rooms. */
  contentOrigins: string[];
  /** The object storage whose hosts serve the documents of government notices; the page may frame them. */
  documentDomain: string;
  /** Whom the help page offers to write to and to call. The number may have blanks. */
  support: { email: string; phone: string };
  /** Where Yahoo gives out passwords for single applications. */
  yahooAccountUrl: string;
  /** Where WhatsApp Business is explained. */
  whatsAppDocsUrl: string;
};

export type HostSettings = {
  environment: string;
  backendUrl: string;
  /** Goes out with every file of the screens. */
  contentPolicy: string;
  sentryDsn: string;
  /** Log-in pages that open as a window of the application, for connecting WhatsApp Business. */
  facebookAuthHosts: string[];
  googleClientId: string;
  googleClientSecret: string;
  googleAuthUrl: string;
  googleTokenUrl: string;
};

// The build puts these in. Each side gets only its own, since the host's hold a secret.
declare const SCREEN_SETTINGS: ScreenSettings;
declare const HOST_SETTINGS: HostSettings;
declare const IS_DEVELOPMENT_RUN: boolean;
declare const HAS_SCREEN_REPORTS: boolean;

const unset = undefined as never;

export const screenSettings = typeof SCREEN_SETTINGS === 'undefined' ? unset : SCREEN_SETTINGS;
export const hostSettings = typeof HOST_SETTINGS === 'undefined' ? unset : HOST_SETTINGS;
export const isDevelopmentRun = typeof IS_DEVELOPMENT_RUN === 'undefined' ? false : IS_DEVELOPMENT_RUN;
/** Whether the screens report their errors, which the bridge has to know. */
export const hasScreenReports = typeof HAS_SCREEN_REPORTS === 'undefined' ? false : HAS_SCREEN_REPORTS;
