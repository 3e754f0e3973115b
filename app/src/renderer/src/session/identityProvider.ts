import {
  _addOrOverwriteComponent,
  type FirebaseApp,
  FirebaseError,
  getApps,
  initializeApp,
} from 'firebase/app';
import {
  type Auth,
  browserLocalPersistence,
  connectAuthEmulator,
  GoogleAuthProvider,
  initializeAuth,
  signInWithCredential,
  signInWithEmailAndPassword,
  signOut,
} from 'firebase/auth';
import { screenSettings } from '../../../shared/buildSettings.ts';

const REQUIRED_SETTINGS = ['apiKey', 'authDomain', 'projectId', 'appId'] as const;

let auth: Auth | undefined;

/** The one connection to the identity provider. It remembers its signed-in user across restarts. */
export const getFirebaseAuth = (): Auth => {
  auth ??= connect();
  return auth;
};

const connect = () => {
  const { localServiceUrl, ...config } = screenSettings.identity;
  const missing = REQUIRED_SETTINGS.filter(name => !config[name]);
  if (missing.length > 0) throw new Error(`Missing Firebase config: ${missing.join(', ')}`);
  const app = getApps()[0] ?? initializeApp(config);
  keepNoUsageStatistics(app);
  const connected = initializeAuth(app, {
    persistence: browserLocalPersistence,
  });
  if (localServiceUrl) connectAuthEmulator(connected, localServiceUrl, { disableWarnings: true });
  return connected;
};

declare module 'firebase/app' {
  /** The provider's own packages use it; its types leave it out. */
  export function _addOrOverwriteComponent(app: FirebaseApp, component: object): void;
}

/** Else the provider notes each day of use in a database of its own, and its first request waits until that is open. */
const keepNoUsageStatistics = (app: FirebaseApp) =>
  _addOrOverwriteComponent(app, {
    name: 'heartbeat',
    type: 'PRIVATE',
    instantiationMode: 'LAZY',
    multipleInstances: false,
    serviceProps: {},
    instanceFactory: () => ({ triggerHeartbeat: async () => {}, getHeartbeatsHeader: async () => '' }),
  });

/** A guess that takes no time: whether the provider will find a signed-in user once it has started. */
export const isSomeoneRemembered = () => {
  try {
    return Object.keys(localStorage).some(key => key.startsWith('firebase:authUser:'));
  } catch {
    return false;
  }
};

/** Nothing when nobody is signed in. */
export const getFreshFirebaseIdToken = async (forceRefresh = false): Promise<string | undefined> =>
  getFirebaseAuth().currentUser?.getIdToken(forceRefresh);

export const reauthenticateWithPassword = async (email: string, password: string): Promise<string> => {
  const { user } = await signInWithEmailAndPassword(getFirebaseAuth(), email, password);
  return user.getIdToken();
};

const REFUSALS = ['user-token-expired', 'user-disabled', 'user-not-found', 'invalid-refresh-token'];

/** Whether the provider has turned its user away. Any other failure says nothing about them: it was never reached. */
export const isRefusedByProvider = (error: unknown) =>
  error instanceof FirebaseError && REFUSALS.some(reason => error.code === `auth/${reason}`);

/** Never fails: a session here ends even when the provider can't forget its user. */
export const signOutFirebase = async () => {
  try {
    await signOut(getFirebaseAuth());
  } catch (error) {
    console.warn('The identity provider still holds its user', error);
  }
};

/** The host asks for consent in the person's own browser, where they are signed in to Google already. */
export const signInWithGoogleDesktop = async (): Promise<string> => {
  const answer = await window.api?.auth?.googleSignIn?.();
  if (!answer?.success || !answer.idToken) {
    const reason = answer && 'error' in answer ? answer.error : '';
    throw new Error(reason || 'Google sign-in failed');
  }
  const { user } = await signInWithCredential(
    getFirebaseAuth(),
    GoogleAuthProvider.credential(answer.idToken),
  );
  return user.getIdToken();
};
