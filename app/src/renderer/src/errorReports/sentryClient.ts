import {
  addBreadcrumb,
  addEventProcessor,
  browserTracingIntegration,
  captureException,
  eventLoopBlockIntegration,
  extraErrorDataIntegration,
  getClient,
  init,
  replayIntegration,
  SEMANTIC_ATTRIBUTE_SENTRY_OP,
  setTag,
  setTags,
  setUser,
  startBrowserTracingNavigationSpan,
  startBrowserTracingPageLoadSpan,
} from '@sentry/electron/renderer';
import { screenSettings } from '../../../shared/buildSettings.ts';
import { scrubDeep, scrubEvent, toRecordedBreadcrumb } from '../../../shared/scrubbing.ts';
import type { ApiError } from '../requests/apiErrors.ts';
import type { AuthUser } from '../session/authSlice.ts';
import type { ErrorDetails } from './rendererSentry.ts';

const TRACES_SAMPLE_RATE = 0.2;
const REPLAYS_SESSION_SAMPLE_RATE = 0;
const REPLAYS_ON_ERROR_SAMPLE_RATE = 1;
const FREEZE_THRESHOLD_MS = 5000;

export type FailedCall = { endpoint: string; kind: 'query' | 'mutation'; status: ApiError['status'] };

/** Only the backend's own "api." hosts may see which trace a request belongs to. */
const tracePropagationTarget = (backendUrl: string) => {
  const domain = new URL(backendUrl).hostname.replace(/^api\./, '').replaceAll('.', String.raw`\.`);
  return new RegExp(String.raw`^https://api\.([^/]+\.)?${domain}/`);
};

/** Hands its events to the host, which knows where to send them. */
export const startClient = () => {
  init({
    dataCollection: { userInfo: false, cookies: false, httpBodies: [], urlQueryParams: false },
    // Whole traces, since spans that are sent one by one pass by `beforeSendTransaction`.
    traceLifecycle: 'static',
    tracesSampleRate: TRACES_SAMPLE_RATE,
    tracePropagationTargets: [tracePropagationTarget(screenSettings.backendUrl)],
    replaysSessionSampleRate: REPLAYS_SESSION_SAMPLE_RATE,
    replaysOnErrorSampleRate: REPLAYS_ON_ERROR_SAMPLE_RATE,
    integrations: [
      browserTracingIntegration({ instrumentPageLoad: false, instrumentNavigation: false }),
      replayIntegration({
        maskAllText: true,
        maskAllInputs: true,
        blockAllMedia: true,
        maskAttributes: ['title', 'placeholder', 'aria-label', 'alt', 'name'],
        // The target of a link can't be masked, and these name people.
        block: ['[href^="mailto:"]', '[href^="tel:"]'],
        beforeAddRecordingEvent: event => scrubDeep(event) as typeof event,
      }),
      extraErrorDataIntegration({ depth: 3 }),
      eventLoopBlockIntegration({ threshold: FREEZE_THRESHOLD_MS }),
    ],
    beforeSend: scrubEvent,
    beforeSendTransaction: scrubEvent,
    beforeBreadcrumb: toRecordedBreadcrumb,
  });
  // Replays pass by `beforeSend`.
  addEventProcessor(event => (event.type === 'replay_event' ? scrubEvent(event) : event));
  setTag('process', 'renderer');
};

export const sendError = (error: unknown, eventId: string, { componentStack, tags }: ErrorDetails) =>
  captureException(error, {
    event_id: eventId,
    captureContext: { contexts: componentStack ? { react: { componentStack } } : {}, ...(tags && { tags }) },
  });

export const addFailedCall = ({ endpoint, kind, status }: FailedCall) =>
  addBreadcrumb({
    category: 'api',
    type: 'http',
    level: status === 401 ? 'info' : 'error',
    message: `${kind} ${endpoint} failed (${status})`,
    data: { endpoint, kind, status },
  });

/** One issue for each endpoint and status, whatever the server said. */
export const sendFailedCall = ({ endpoint, kind, status }: FailedCall) =>
  captureException(new Error(`API ${kind} "${endpoint}" failed: ${status}`), {
    fingerprint: ['api-failure', endpoint, String(status)],
    tags: { api_endpoint: endpoint, api_status: String(status) },
    extra: { kind },
  });

export const setReportedUser = (user: AuthUser) => {
  const [role] = user.roles;
  setUser({ id: user.id });
  setTags({
    firm_id: user.activeFirmId ?? 'none',
    firm_status: user.activeFirmStatus ?? 'none',
    role: role?.roleCode || role?.roleName || 'unknown',
    super_admin: String(user.isSuperAdmin),
  });
};

export const clearReportedUser = () => {
  setUser(null);
  setTags({ firm_id: undefined, firm_status: undefined, role: undefined, super_admin: undefined });
};

export type RouteVisit = { pattern: string; pathname: string; isRedirect: boolean };

let hasTracedPageLoad = false;

export const startTrace = ({ pattern, pathname, isRedirect }: RouteVisit) => {
  const client = getClient();
  if (!client) return;
  const span = (op: string) => ({
    name: pattern,
    attributes: {
      [SEMANTIC_ATTRIBUTE_SENTRY_OP]: op,
      'sentry.segment.name.source': 'route' as const,
      'url.path': pathname,
    },
  });
  if (hasTracedPageLoad) startBrowserTracingNavigationSpan(client, span('navigation'), { isRedirect });
  else startBrowserTracingPageLoadSpan(client, span('pageload'));
  hasTracedPageLoad = true;
};
