import { EventEmitter } from 'node:events';
import { openHiddenPage, setPermission } from './browser.ts';

const ADDRESS = 'https://morvela.localhost';

/** What the functions in the system page report, by the name they give it. */
export const systemEvents = new EventEmitter();

type Report = (event: string) => void;

const openSystemPage = async () => {
  const { session } = await openHiddenPage();
  const responseHeaders = [{ name: 'content-type', value: 'text/html' }];
  session.on('Fetch.requestPaused', ({ requestId }) => {
    void session.send('Fetch.fulfillRequest', { requestId, responseCode: 200, responseHeaders });
  });
  session.on('Runtime.bindingCalled', ({ payload }) => systemEvents.emit(payload));
  await Promise.all([
    setPermission(ADDRESS, 'notifications', true),
    setPermission(ADDRESS, 'idle-detection', true),
    session.send('Fetch.enable'),
    session.send('Runtime.enable'),
    session.send('Runtime.addBinding', { name: 'report' }),
  ]);
  await session.send('Page.navigate', { url: ADDRESS });
  return session;
};

let systemPage: ReturnType<typeof openSystemPage> | null = null;

/**
 * Runs a function in a hidden page, which may use what the browser knows of the system whatever the application
 * allows its own pages.
 */
export const runInSystemPage = async <Args extends unknown[]>(
  run: (report: Report, ...args: Args) => unknown,
  ...args: Args
) => {
  systemPage ??= openSystemPage();
  const session = await systemPage;
  const expression = `(${run.toString()})(report, ...${JSON.stringify(args)})`;
  const { exceptionDetails } = await session.send('Runtime.evaluate', { expression, awaitPromise: true });
  if (exceptionDetails) throw new Error(exceptionDetails.exception?.description ?? exceptionDetails.text);
};
