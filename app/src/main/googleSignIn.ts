import { createHash, randomBytes } from 'node:crypto';
import type { Server } from 'node:http';
import { net } from 'electron';
import { hostSettings } from '../shared/buildSettings.ts';
import { GOOGLE_SIGN_IN_CANCELLED } from '../shared/googleSignIn.ts';
import type { GoogleSignInResult } from '../shared/hostChannels.ts';
import {
  closeServer,
  listen,
  LOOPBACK_HOST,
  openInBrowser,
  portOf,
  waitForCallback,
  type Callback,
} from './loopback.ts';

const CALLBACK_PATH = '/callback';
const SIGN_IN_TIMEOUT_MS = 120_000;
const TOKEN_EXCHANGE_TIMEOUT_MS = 15_000;

let running: { result: Promise<GoogleSignInResult>; cancel: () => void } | null = null;

/** Whoever asks while a sign-in runs gets that one's result. */
export const googleSignIn = () => {
  if (!running) {
    const attempt = new AbortController();
    const result = runGoogleSignIn(attempt).finally(() => {
      running = null;
    });
    running = { result, cancel: () => attempt.abort(new Error(GOOGLE_SIGN_IN_CANCELLED)) };
  }
  return running.result;
};

export const cancelGoogleSignIn = () => running?.cancel();

const runGoogleSignIn = async (attempt: AbortController): Promise<GoogleSignInResult> => {
  let server: Server | undefined;
  try {
    if (!hostSettings.googleClientId) throw new Error('Google sign-in is not set up for this application');
    const { verifier, challenge } = createPkcePair();
    const state = randomText(16);
    server = await listen(0);
    attempt.signal.throwIfAborted();
    const redirectUri = `http://${LOOPBACK_HOST}:${portOf(server)}${CALLBACK_PATH}`;
    const code = waitForAuthCode(server, state, attempt);
    openInBrowser(buildGoogleAuthUrl({ redirectUri, state, challenge }), attempt);
    const idToken = await exchangeCodeForIdToken({ code: await code, verifier, redirectUri });
    return { success: true, idToken };
  } catch (error) {
    return { success: false, error: (error as Error).message || 'Google sign-in failed' };
  } finally {
    if (server) await closeServer(server);
  }
};

const randomText = (bytes: number) => randomBytes(bytes).toString('base64url');

export const createPkcePair = () => {
  const verifier = randomText(32);
  return { verifier, challenge: createHash('sha256').update(verifier).digest('base64url') };
};

type AuthRequest = { redirectUri: string; state: string; challenge: string };

const buildGoogleAuthUrl = ({ redirectUri, state, challenge }: AuthRequest) => {
  const query = new URLSearchParams({
    client_id: hostSettings.googleClientId,
    redirect_uri: redirectUri,
    response_type: 'code',
    scope: 'openid email profile',
    code_challenge: challenge,
    code_challenge_method: 'S256',
    state,
    prompt: 'select_account',
  });
  return `${hostSettings.googleAuthUrl}?${query.toString()}`;
};

const waitForAuthCode = (server: Server, state: string, attempt: AbortController) =>
  waitForCallback(server, {
    parse: requestUrl => parseCallback(requestUrl, state),
    receivedText: 'Google sign-in received',
    timedOutText: 'Google sign-in timed out',
    timeoutMs: SIGN_IN_TIMEOUT_MS,
    attempt,
  });

const parseCallback = (requestUrl: string, state: string): Callback | null => {
  const url = URL.parse(requestUrl, `http://${LOOPBACK_HOST}`);
  if (url?.pathname !== CALLBACK_PATH) return null;
  if (url.searchParams.get('error')) return { refusal: GOOGLE_SIGN_IN_CANCELLED };
  const code = url.searchParams.get('code');
  const isOurs = url.searchParams.get('state') === state;
  return code && isOurs ? { answer: code } : { refusal: 'Invalid sign-in response' };
};

type CodeExchange = { code: string; verifier: string; redirectUri: string };

const exchangeCodeForIdToken = async ({ code, verifier, redirectUri }: CodeExchange) => {
  const { googleClientId, googleClientSecret, googleTokenUrl } = hostSettings;
  const form = new URLSearchParams({
    code,
    client_id: googleClientId,
    redirect_uri: redirectUri,
    grant_type: 'authorization_code',
    code_verifier: verifier,
    ...(googleClientSecret && { client_secret: googleClientSecret }),
  });
  // The runtime's own network layer knows the proxy and the certificates of the system.
  const answer = await net.fetch(googleTokenUrl, {
    method: 'POST',
    headers: { 'Content-Type': 'application/x-www-form-urlencoded' },
    body: form.toString(),
    credentials: 'omit',
    signal: AbortSignal.timeout(TOKEN_EXCHANGE_TIMEOUT_MS),
  });
  if (!answer.ok) throw new Error('Google token exchange failed');
  const { id_token: idToken } = (await answer.json()) as { id_token?: unknown };
  if (typeof idToken !== 'string' || !idToken) throw new Error('Google did not return an ID token');
  return idToken;
};
