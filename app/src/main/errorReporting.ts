import type { BrowserWindow } from 'electron';
import { hostSettings } from '../shared/buildSettings.ts';
import type * as SentryClient from './sentryClient.ts';

const LOAD_ABORTED = -3;

let client: typeof SentryClient | undefined;

/** Starts the host's error reports, when the build names a place to send them to. */
export const initMainSentry = async () => {
  if (!hostSettings.sentryDsn) return;
  try {
    client = await import('./sentryClient.ts');
    client.startClient();
  } catch (error) {
    console.error('[error-reports] could not start:', error);
  }
};

/** Reports an error that was caught; `source` names the area it comes from. */
export const captureMainError = (error: unknown, context: { source: string } & Record<string, unknown>) => {
  client?.captureException(error, { extra: context });
};

export const registerWindowSentryEvents = (window: BrowserWindow) => {
  if (!client) return;
  const { captureMessage } = client;
  window.on('unresponsive', () => captureMessage('Renderer window became unresponsive', 'warning'));
  window.webContents.on('did-fail-load', (_event, errorCode, description, validatedURL, isMainFrame) => {
    if (errorCode === LOAD_ABORTED) return;
    const reason = `${description} (${errorCode})`;
    if (isMainFrame) {
      const extra = { validatedURL, errorCode };
      captureMessage(`Renderer failed to load: ${reason}`, { level: 'error', extra });
    } else {
      const tags = { frame_host: urlHost(validatedURL) };
      const extra = { errorCode };
      captureMessage(`Embedded frame failed to load: ${reason}`, { level: 'warning', tags, extra });
    }
  });
};

/** An address as far as a report may show it. */
const urlHost = (url: string) => URL.parse(url)?.host || 'unknown';
