import { screenSettings } from '../../../shared/buildSettings.ts';
import type { AuthUser } from '../session/authSlice.ts';
import type * as SentryClient from './sentryClient.ts';

/** Without an address to report to, nothing here does anything, and the reporting code is never fetched. */
export const SENTRY_ENABLED = screenSettings.sentryDsn !== '';

type Client = typeof SentryClient;

/** What helps to tell one error from another. */
export type ErrorDetails = { componentStack?: string | null; tags?: Record<string, string> };

let client: Promise<Client> | undefined;

/** Reports made before the client is here wait for it. */
const tellClient = (tell: (client: Client) => void) => void client?.then(tell, () => {});

export const initRendererSentry = () => {
  if (!SENTRY_ENABLED) return;
  client = import('./sentryClient.ts');
  tellClient(({ startClient }) => startClient());
};

let lastReport: { error: unknown; eventId: string } | undefined;

/** Answers the reference by which the report can be found, or nothing when nothing is reported. */
export const captureError = (error: unknown, details: ErrorDetails = {}): string | undefined => {
  if (!client) return undefined;
  // What a boundary catches is told by the page's root as well, and the client sends an error only once.
  if (lastReport && lastReport.error === error) return lastReport.eventId;
  const eventId = crypto.randomUUID().replaceAll('-', '');
  lastReport = { error, eventId };
  tellClient(({ sendError }) => sendError(error, eventId, details));
  return eventId;
};

export const captureFailedCall = (call: SentryClient.FailedCall) =>
  tellClient(({ sendFailedCall }) => sendFailedCall(call));

export const noteFailedCall = (call: SentryClient.FailedCall) =>
  tellClient(({ addFailedCall }) => addFailedCall(call));

/** Reports name the user by id alone. */
export const setSentryUser = (user: AuthUser) => tellClient(({ setReportedUser }) => setReportedUser(user));

export const clearSentryUser = () => tellClient(({ clearReportedUser }) => clearReportedUser());

/** A page load is traced first, then every move to another screen, each under its route's pattern. */
export const traceRoute = (visit: SentryClient.RouteVisit) =>
  tellClient(({ startTrace }) => startTrace(visit));
