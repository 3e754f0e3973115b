import type { Server } from 'node:http';
import type { OAuthConsentResult } from '../shared/hostChannels.ts';
import {
  OAUTH_LOOPBACK_PATH,
  OAUTH_LOOPBACK_PORT,
  OAUTH_LOOPBACK_REDIRECT_URI,
} from '../shared/oauthLoopback.ts';
import { closeServer, listen, openInBrowser, waitForCallback, type Callback } from './loopback.ts';

const CONSENT_TIMEOUT_MS = 300_000;
const OAUTH_BROWSER_CANCELLED = 'Sign-in was cancelled';

let active = new AbortController();
let latest: Promise<unknown> = Promise.resolve();

export const cancelOAuthInBrowser = () => active.abort(new Error(OAUTH_BROWSER_CANCELLED));

/** A new consent ends the one before it, and begins once that one has freed the port. */
export const openOAuthInBrowser = (consentUrl: string): Promise<OAuthConsentResult> => {
  cancelOAuthInBrowser();
  const attempt = new AbortController();
  active = attempt;
  const result = latest.then(() => run(consentUrl, attempt));
  latest = result;
  return result;
};

const run = async (consentUrl: string, attempt: AbortController): Promise<OAuthConsentResult> => {
  let server: Server | undefined;
  try {
    attempt.signal.throwIfAborted();
    server = await openListener();
    attempt.signal.throwIfAborted();
    const callbackUrl = waitForCallback(server, {
      parse: parseLoopbackRequest,
      receivedText: 'Sign-in received',
      timedOutText: 'Sign-in timed out',
      timeoutMs: CONSENT_TIMEOUT_MS,
      attempt,
    });
    openInBrowser(consentUrl, attempt);
    return { success: true, callbackUrl: await callbackUrl };
  } catch (error) {
    return { success: false, error: (error as Error).message || 'Sign-in failed' };
  } finally {
    if (server) await closeServer(server);
  }
};

const openListener = () =>
  listen(OAUTH_LOOPBACK_PORT).catch((error: NodeJS.ErrnoException) => {
    if (error.code !== 'EADDRINUSE')
      throw new Error('Could not start the sign-in listener', { cause: error });
    const reason = `Port ${OAUTH_LOOPBACK_PORT} is in use. Close the other app using it and try again.`;
    throw new Error(reason, { cause: error });
  });

const parseLoopbackRequest = (requestUrl: string): Callback | null => {
  const url = URL.parse(requestUrl, OAUTH_LOOPBACK_REDIRECT_URI);
  if (url?.pathname !== OAUTH_LOOPBACK_PATH) return null;
  const { searchParams } = url;
  if (searchParams.get('error')) return { refusal: OAUTH_BROWSER_CANCELLED };
  if (!searchParams.get('code') || !searchParams.get('state')) return { refusal: 'Invalid sign-in response' };
  // The backend gets the query just as the provider wrote it.
  return { answer: OAUTH_LOOPBACK_REDIRECT_URI + requestUrl.slice(requestUrl.indexOf('?')) };
};
