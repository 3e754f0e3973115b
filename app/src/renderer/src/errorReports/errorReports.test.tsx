import { fakeBackend, refuse } from '../testing/fakeBackend.ts';
import type { Event } from '@sentry/electron/renderer';
import { render, screen } from '@testing-library/react';
import userEvent from '@testing-library/user-event';
import { beforeAll, beforeEach, expect, test, vi } from 'vitest';
import { Link, MemoryRouter, Route } from 'react-router';
import { AppErrorBoundary } from '../app/AppErrorBoundary.tsx';
import { baseApi } from '../requests/baseApi.ts';
import { store } from '../store/store.ts';
import { credentialsReceived, unauthenticated } from '../session/authSlice.ts';
import { authUser } from '../testing/people.ts';
import { captureError, initRendererSentry } from './rendererSentry.ts';
import { SentryRoutes } from './SentryRoutes.tsx';

vi.mock(import('../../../shared/buildSettings.ts'), async importOriginal => {
  const original = await importOriginal();
  return {
    ...original,
    screenSettings: { ...original.screenSettings, sentryDsn: 'https://key@reports.example/1' },
  };
});

/** What the host is given to send: errors and traces, and beside them the breadcrumbs. */
const reports: Event[] = [];
const breadcrumbs: unknown[] = [];

const host = {
  sendEnvelope: (envelope: string | Uint8Array) => {
    const text = typeof envelope === 'string' ? envelope : new TextDecoder().decode(envelope);
    const [, header = '', item = ''] = text.split('\n');
    if (/"type":"(event|transaction)"/.test(header)) reports.push(JSON.parse(item) as Event);
  },
  sendScope: (scope: string) => {
    breadcrumbs.push(...((JSON.parse(scope) as Event).breadcrumbs ?? []));
  },
  sendRendererStart: () => {},
  sendStatus: () => {},
};

/** The next report, which is sent on its own time. */
const nextReport = async () => {
  await vi.waitFor(() => expect(reports).not.toEqual([]));
  return reports.shift()!;
};

const { getThing } = baseApi.injectEndpoints({
  endpoints: build => ({ getThing: build.query<unknown, number>({ query: () => '/thing' }) }),
}).endpoints;

beforeAll(() => {
  Object.assign(window, { __SENTRY_IPC__: { 'sentry-ipc': host } });
  // Every trace is among the sampled ones.
  vi.spyOn(Math, 'random').mockReturnValue(0);
  initRendererSentry();
});
beforeEach(() => {
  reports.length = 0;
  breadcrumbs.length = 0;
});

test('an error is found by its reference, and holds no secret however deep', async () => {
  const cause = { request: { body: { password: 'hunter2', client: 'PAN ABCDE1234F' } } };
  const eventId = captureError(Object.assign(new Error('No client ABCDE1234F'), { cause }), {
    componentStack: 'at ClientsPage',
  });
  const report = await nextReport();
  expect(report.event_id).toBe(eventId);
  expect(report.contexts?.react).toEqual({ componentStack: 'at ClientsPage' });
  expect(JSON.stringify(report)).not.toMatch(/hunter2|ABCDE1234F/);
});

const Broken = () => {
  throw new Error('broken');
};

test('the crash screen names the report that was sent', async () => {
  vi.spyOn(console, 'error').mockImplementation(() => {});
  render(
    <AppErrorBoundary>
      <Broken />
    </AppErrorBoundary>,
    // As the page's root does.
    { onCaughtError: error => void captureError(error) },
  );
  const { event_id: eventId } = await nextReport();
  expect(screen.getByText(/^Reference/).textContent).toBe(`Reference: ${eventId}`);
});

test('a report names the signed-in user by id, and nobody after the sign-out', async () => {
  const user = authUser('asha', { role: { roleCode: '', roleName: '' } });
  store.dispatch(credentialsReceived({ accessToken: 'access', user }));
  captureError(new Error('signed in'));
  const tags = { firm_id: 'firm-1', firm_status: 'ACTIVE', role: 'unknown', super_admin: 'false' };
  expect(await nextReport()).toMatchObject({ user: { id: 'asha' }, tags: { process: 'renderer', ...tags } });

  store.dispatch(unauthenticated());
  captureError(new Error('signed out'));
  const { user: nobody, tags: remaining } = await nextReport();
  expect(nobody?.id).toBeUndefined();
  expect(remaining).toEqual({ process: 'renderer' });
});

test.each([
  [503, 'error', true],
  [404, 'error', false],
  [401, 'info', false],
  ['PARSING_ERROR', 'error', true],
  ['FETCH_ERROR', 'error', false],
] as const)('a call that fails with %s leaves a trace (%s); an issue: %s', async (status, level, isIssue) => {
  const answers = {
    PARSING_ERROR: { 'GET /thing': () => new Response('<html>') },
    FETCH_ERROR: {},
  };
  fakeBackend(typeof status === 'number' ? { 'GET /thing': refuse(status) } : answers[status]);
  await store.dispatch(getThing.initiate(1, { forceRefetch: true }));
  // Comes after the issue, if there is one.
  captureError(new Error(`after ${status}`));
  const { exception, fingerprint } = await nextReport();
  const issue = [`API query "getThing" failed: ${status}`, ['api-failure', 'getThing', String(status)]];
  expect([exception?.values?.[0]?.value, fingerprint]).toEqual(
    isIssue ? issue : [`after ${status}`, undefined],
  );
  expect(breadcrumbs).toContainEqual(
    expect.objectContaining({ category: 'api', level, message: `query getThing failed (${status})` }),
  );
});

test('traces are named after the routes, not after whom they show', async () => {
  render(
    <MemoryRouter initialEntries={['/clients/42']}>
      <SentryRoutes>
        <Route element={undefined}>
          <Route path="/clients/:id" element={<Link to="/help">Help</Link>} />
        </Route>
        <Route path="/help" element="How can we help?" />
      </SentryRoutes>
    </MemoryRouter>,
  );
  expect(await nextReport()).toMatchObject({ type: 'transaction', transaction: '/clients/:id' });
  await userEvent.click(screen.getByText('Help'));
  expect(await nextReport()).toMatchObject({ type: 'transaction', transaction: '/help' });
});
