// @vitest-environment node
import { mkdtempSync, rmSync } from 'node:fs';
import { createServer, type IncomingMessage, request, type Server } from 'node:http';
import type { AddressInfo } from 'node:net';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { buffer } from 'node:stream/consumers';
import { gunzipSync } from 'node:zlib';
import type { Event } from '@sentry/electron/main';
import { afterEach, beforeAll, beforeEach, expect, test } from 'vitest';
import { startHost } from './testing/startHost.ts';

/** What arrived at the place where reports are sent to. */
let reports: Event[] = [];
let service: Server;
let userData = '';

// So much code that a busy machine needs a while.
beforeAll(() => import('@sentry/electron/main'));
beforeEach(async () => {
  userData = mkdtempSync(join(tmpdir(), 'morvela-reports-'));
  reports = [];
  service = createServer((report, response) => void take(report).then(() => response.end('{}')));
  await new Promise<void>(resolve => service.listen(0, '127.0.0.1', resolve));
});
const take = async (report: IncomingMessage) => {
  const body = await buffer(report);
  const text = report.headers['content-encoding'] === 'gzip' ? gunzipSync(body) : body;
  const lines = text.toString().split('\n').filter(Boolean);
  const [, { type }, event] = lines.map(line => JSON.parse(line));
  if (type === 'event') reports.push(event);
};
afterEach(() => {
  service.close();
  rmSync(userData, { recursive: true, force: true });
});

const startReporting = () =>
  startHost({
    platform: 'win32',
    settings: {
      sentryDsn: `http://0123456789abcdef0123456789abcdef@127.0.0.1:${(service.address() as AddressInfo).port}/7`,
    },
    answers: {
      'app.getPath': userData,
      'app.getAppPath': '/programs/Morvela',
      'app.getAppMetrics': [],
      'screen.getPrimaryDisplay': { size: { width: 1440, height: 900 }, scaleFactor: 1 },
      'net.request': request,
    },
  });

test('a caught error is reported as the host’s own and without personal data', async () => {
  const { desktop } = await startReporting();
  desktop.tell(
    'morvela://app/index.html',
    'sentry-ipc.scope',
    '{"tags":{"process":"renderer","role":"ADMIN"}}',
  );
  const { captureMainError } = await import('./errorReporting.ts');
  const secrets = { Api_Key: 'hunter2', note: 'asked by asha@example.com' };
  captureMainError(new Error('27ABCDE1234F1Z5 is taken'), { source: 'auto-update', ...secrets });

  await expect.poll(() => reports).toHaveLength(1);
  expect(reports[0]).toMatchObject({
    environment: 'production',
    release: 'morvela-app@1.0.24',
    tags: { process: 'main', os: 'win32', app_version: '1.0.24', role: 'ADMIN' },
    exception: { values: [{ value: '[redacted] is taken' }] },
    extra: { source: 'auto-update', Api_Key: '[redacted]', note: 'asked by [redacted]' },
  });
});

test('a window that hangs or cannot load is reported, and an aborted load is not', async () => {
  const { desktop } = await startReporting();
  const window = desktop.windows[0]!;
  const failLoad = (...details: unknown[]) => window.webContents.emit('did-fail-load', {}, ...details);
  window.emit('unresponsive');
  failLoad(-3, 'ERR_ABORTED', 'morvela://app/index.html', true);
  failLoad(-6, 'ERR_FILE_NOT_FOUND', 'morvela://app/index.html', true);
  failLoad(-105, 'ERR_NAME_NOT_RESOLVED', 'https://files.example.com:8443/ABCDE1234F.pdf', false);
  failLoad(-300, 'ERR_INVALID_URL', 'no address', false);

  await expect.poll(() => reports).toHaveLength(4);
  const seen = reports.map(({ message, level, tags, extra }) => [message, level, tags?.frame_host, extra]);
  expect(seen).toEqual(
    expect.arrayContaining([
      ['Renderer window became unresponsive', 'warning', undefined, undefined],
      [
        'Renderer failed to load: ERR_FILE_NOT_FOUND (-6)',
        'error',
        undefined,
        { validatedURL: 'morvela://app/index.html', errorCode: -6 },
      ],
      [
        'Embedded frame failed to load: ERR_NAME_NOT_RESOLVED (-105)',
        'warning',
        'files.example.com:8443',
        { errorCode: -105 },
      ],
      ['Embedded frame failed to load: ERR_INVALID_URL (-300)', 'warning', 'unknown', { errorCode: -300 }],
    ]),
  );
});

test.each([
  { type: 'ApplicationNotResponding', message: 'powerMonitor.suspend', secondsBefore: 30, isDropped: true },
  {
    type: 'ApplicationNotResponding',
    message: 'powerMonitor.unlock-screen',
    secondsBefore: -30,
    isDropped: true,
  },
  { type: 'ApplicationNotResponding', message: 'powerMonitor.suspend', secondsBefore: 31, isDropped: false },
  { type: 'ApplicationNotResponding', message: 'window.blur', secondsBefore: 1, isDropped: false },
  { type: 'TypeError', message: 'powerMonitor.suspend', secondsBefore: 1, isDropped: false },
])('$type $secondsBefore s after $message is dropped: $isDropped', async sample => {
  const { isAnrAroundPowerEvent } = await import('./sentryClient.ts');
  const event = {
    timestamp: 1000,
    exception: { values: [{ type: sample.type }] },
    breadcrumbs: [
      { message: sample.message },
      { message: sample.message, timestamp: 1000 - sample.secondsBefore },
    ],
  };
  expect(isAnrAroundPowerEvent(event)).toBe(sample.isDropped);
});
