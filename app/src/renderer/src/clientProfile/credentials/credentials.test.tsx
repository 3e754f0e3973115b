import { fakeBackend, refuse } from '../../testing/fakeBackend.ts';
import { act, cleanup, render, screen, waitFor, within } from '@testing-library/react';
import userEvent from '@testing-library/user-event';
import type { ReactElement } from 'react';
import { Provider } from 'react-redux';
import { afterEach, expect, test, vi } from 'vitest';
import { baseApi } from '../../requests/baseApi.ts';
import { credentialsReceived } from '../../session/authSlice.ts';
import { store } from '../../store/store.ts';
import { authUser } from '../../testing/people.ts';
import { ClientCredentialsPanel } from './ClientCredentialsPanel.tsx';
import { SaveLoginsModal } from './SaveLoginsModal.tsx';

const show = (element: ReactElement) => render(<Provider store={store}>{element}</Provider>);

afterEach(() => {
  cleanup();
  store.dispatch(baseApi.util.resetApiState());
});

test('one password shows at a time, and nothing keeps it', async () => {
  const user = authUser('me', { role: { permissions: ['clients:credentials:view'] } });
  act(() => void store.dispatch(credentialsReceived({ accessToken: 'access', user })));
  fakeBackend({
    'GET /clients/c1/credentials': [
      { id: 'gst', portalType: 'GST', username: 'mehta', isActive: true },
      { id: 'it', portalType: 'INCOME_TAX', username: 'AAACM1234C', isActive: true },
    ],
    'POST /clients/c1/credentials/gst/reveal': { password: 'gst-secret' },
    'POST /clients/c1/credentials/it/reveal': refuse(403, 'Forbidden'),
  });
  show(<ClientCredentialsPanel clientId="c1" canEdit={false} />);
  const gst = within(await screen.findByRole('region', { name: 'GST' }));
  const incomeTax = within(screen.getByRole('region', { name: 'Income Tax' }));

  await userEvent.click(gst.getByRole('button', { name: 'Reveal' }));
  await gst.findByText('gst-secret');
  expect(JSON.stringify(store.getState())).not.toContain('gst-secret');
  await userEvent.click(incomeTax.getByRole('button', { name: 'Reveal' }));
  await incomeTax.findByText(/Partner only/);
  await userEvent.click(gst.getByRole('button', { name: 'Hide' }));
  expect(gst.queryByText('gst-secret')).toBeNull();
});

const save = () => userEvent.click(screen.getByRole('button', { name: 'Save Credentials' }));

test('logins are saved one after the other, and a break between them is told as such', async () => {
  let gstAnswer: unknown = refuse(400, 'The portal does not know this user id');
  const sent = fakeBackend({
    'PUT /clients/c1/credentials': ({ body }: { body: { portalType: string } }) =>
      body.portalType === 'GST' ? gstAnswer : {},
    'PUT /clients/c1': { id: 'c1' },
    'POST /clients/c1/enrichment/sync': {},
    'POST /clients/c1/notices/sync': {},
  });
  const onClose = vi.fn<() => void>();
  show(<SaveLoginsModal open onClose={onClose} clientId="c1" />);
  await userEvent.type(await screen.findByLabelText(/^PAN/), 'aaacm-1234c');
  await save();
  await screen.findByText(/Provide either Income Tax password/);
  await userEvent.type(screen.getByLabelText('Income Tax Password'), 'first');
  await userEvent.type(screen.getByLabelText('GST User ID'), 'mehta');
  await save();
  await screen.findByText(/Enter both the GST User ID/);
  await userEvent.type(screen.getByLabelText('GST Password'), 'second');
  await save();
  await screen.findByText(/Income Tax credential was saved.*does not know this user id/);
  expect(sent.some(({ name }) => name.endsWith('/sync'))).toBe(false);

  gstAnswer = {};
  await save();
  await waitFor(() => expect(onClose).toHaveBeenCalledOnce());
  expect(sent.findLast(({ name }) => name === 'PUT /clients/c1')?.body).toEqual({ pan: 'AAACM1234C' });
  await waitFor(() =>
    expect(
      sent.findLast(({ name }) => name.startsWith('POST /clients/c1/notices'))?.params.get('portalType'),
    ).toBe('ALL'),
  );
});
