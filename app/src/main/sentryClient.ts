import {
  addEventProcessor,
  type Event,
  init,
  IPCMode,
  startupTracingIntegration,
} from '@sentry/electron/main';
import { app } from 'electron';
import { hostSettings } from '../shared/buildSettings.ts';
import { scrubEvent, toRecordedBreadcrumb } from '../shared/scrubbing.ts';

export { captureException, captureMessage } from '@sentry/electron/main';

const TRACES_SAMPLE_RATE = 0.2;
const POWER_EVENT_GRACE_SECONDS = 30;

const UNWANTED_INTEGRATIONS = new Set([
  // Sends a picture of the process's memory, which nothing can be removed from.
  'SentryMinidump',
  // Holds up the end of the application until its last message is sent.
  'MainProcessSession',
  // Gives every window a way to the host. The bridge gives it to the screens alone.
  'PreloadInjection',
]);

export const startClient = () => {
  init({
    dsn: hostSettings.sentryDsn,
    environment: hostSettings.environment,
    release: `morvela-app@${app.getVersion()}`,
    dataCollection: { userInfo: false, cookies: false, httpBodies: [], urlQueryParams: false },
    ipcMode: IPCMode.Classic,
    // Whole traces, since spans that are sent one by one pass by `beforeSendTransaction`.
    traceLifecycle: 'static',
    tracesSampleRate: TRACES_SAMPLE_RATE,
    // Other services have no business with our traces.
    tracePropagationTargets: [],
    // The watch for frozen screens is one of the defaults.
    integrations: defaults => [
      ...defaults.filter(({ name }) => !UNWANTED_INTEGRATIONS.has(name)),
      startupTracingIntegration(),
    ],
    beforeSend: event => (isAnrAroundPowerEvent(event) ? null : scrubEvent(event)),
    beforeSendTransaction: scrubEvent,
    beforeBreadcrumb: toRecordedBreadcrumb,
  });
  addEventProcessor(tagHostReport);
};

const isFreeze = ({ exception }: Event) => exception?.values?.[0]?.type === 'ApplicationNotResponding';

/** The screens share their tags with the host, whose own reports would then pass for theirs. */
const tagHostReport = (event: Event): Event => {
  if (event.tags?.['event.process'] === 'renderer' && !isFreeze(event)) return event;
  const tags = {
    process: 'main',
    os: process.platform,
    app_version: app.getVersion(),
    electron_version: process.versions.electron,
  };
  return { ...event, tags: { ...event.tags, ...tags } };
};

/** Screens stand still while the machine falls asleep or wakes, and nothing is wrong with them. */
export const isAnrAroundPowerEvent = (event: Event) => {
  if (!isFreeze(event)) return false;
  const { breadcrumbs = [], timestamp } = event;
  const frozenAt = timestamp ?? Date.now() / 1000;
  return breadcrumbs.some(
    ({ message, timestamp }) =>
      message?.startsWith('powerMonitor.') &&
      timestamp !== undefined &&
      Math.abs(frozenAt - timestamp) <= POWER_EVENT_GRACE_SECONDS,
  );
};
