import { fakeBackend, refuse } from '../../testing/fakeBackend.ts';
import type { ConnectedAccount } from '@morvela/contract/integrations';
import { PERMISSIONS } from '@morvela/contract/permissions';
import { cleanup, render, screen, waitFor, within } from '@testing-library/react';
import userEvent from '@testing-library/user-event';
import { ConfigProvider } from 'antd';
import { Provider } from 'react-redux';
import { afterEach, expect, test, vi } from 'vitest';
import type { HostBridge } from '../../../../shared/hostBridge.ts';
import { baseApi } from '../../requests/baseApi.ts';
import { credentialsReceived } from '../../session/authSlice.ts';
import { store } from '../../store/store.ts';
import { authUser } from '../../testing/people.ts';
import { IntegrationsPanel } from './IntegrationsPanel.tsx';

afterEach(() => {
  cleanup();
  store.dispatch(baseApi.util.resetApiState());
  delete window.api;
});

const account = (provider: ConnectedAccount['provider'], label: string): ConnectedAccount => ({
  id: label,
  provider,
  label,
  connectedAt: '2027-01-04T06:00:00Z',
  status: 'active',
});

const draw = () =>
  render(
    <Provider store={store}>
      <ConfigProvider theme={{ token: { motion: false } }}>
        <IntegrationsPanel />
      </ConfigProvider>
    </Provider>,
  );

const open = async (answers: Record<string, unknown> = {}, oauth: Partial<HostBridge['oauth']> = {}) => {
  window.api = { oauth };
  const user = authUser('asha', { role: { permissions: [PERMISSIONS.INBOX_HUDDLE_SETTINGS] } });
  store.dispatch(credentialsReceived({ accessToken: 'token', user }));
  const accounts = [account('gmail', 'office@rao.in'), account('gmail', 'tax@rao.in')];
  const sent = fakeBackend({
    'GET /integrations': () => [...accounts],
    'GET /huddles/settings': { huddlesEnabled: true, huddleRecordingMode: 'OFF' },
    ...answers,
  });
  draw();
  await screen.findByRole('region', { name: 'Gmail' });
  const bodyOf = (name: string) => sent.find(request => request.name === name)?.body;
  return { accounts, sent, bodyOf };
};

const card = (name: string) => within(screen.getByRole('region', { name }));
const connect = async (name: string) => {
  await userEvent.click(card(name).getByRole('button', { name: /Connect|Add account/ }));
  return within(await screen.findByRole('dialog'));
};

test('each provider shows its accounts, and one that is disconnected is gone at once', async () => {
  const { accounts } = await open({
    'DELETE /integrations/office%40rao.in': () => accounts.splice(0, 1) && null,
  });
  expect(card('Gmail').getByText('2 connected')).toBeDefined();
  expect(card('Yahoo Mail').getByText('Not connected')).toBeDefined();
  const [first] = card('Gmail').getAllByRole('button', { name: 'Disconnect' });
  await userEvent.click(first!);
  await card('Gmail').findByText('1 connected');
});

test('accounts that could not be loaded never look like none', async () => {
  fakeBackend({ 'GET /integrations': refuse(500) });
  draw();
  expect(await screen.findAllByText('The connected accounts could not be loaded.')).toHaveLength(2);
  expect(screen.queryByText('Not connected')).toBeNull();
});

test('a Gmail mailbox is connected in the browser, which can be given up', async () => {
  const consents: ((result: { success: true; callbackUrl: string }) => void)[] = [];
  const cancelBrowser = vi.fn<() => Promise<void>>(async () => {});
  const openBrowser = () =>
    new Promise<{ success: true; callbackUrl: string }>(resolve => void consents.push(resolve));
  const { sent, bodyOf } = await open(
    {
      'GET /integrations/gmail/oauth-url': { url: 'https://consent.example', redirectUri: '' },
      'POST /integrations/gmail/oauth-callback': { email: 'new@rao.in' },
    },
    { openBrowser, openWindow: openBrowser, cancelBrowser },
  );
  let dialog = await connect('Gmail');
  await userEvent.click(dialog.getByRole('button', { name: /Sign in with/ }));
  await waitFor(() => expect(consents).toHaveLength(1));
  await userEvent.click(dialog.getByRole('button', { name: 'Cancel' }));
  expect(cancelBrowser).toHaveBeenCalledOnce();

  dialog = await connect('Gmail');
  await userEvent.click(dialog.getByRole('button', { name: /Sign in with/ }));
  await waitFor(() => expect(consents).toHaveLength(2));
  consents[0]?.({ success: true, callbackUrl: 'http://127.0.0.1/late' });
  consents[1]?.({ success: true, callbackUrl: 'http://127.0.0.1/new' });
  await waitFor(() => expect(screen.queryByRole('dialog')).toBeNull());
  expect(sent.filter(({ name }) => name.endsWith('oauth-callback'))).toHaveLength(1);
  expect(bodyOf('POST /integrations/gmail/oauth-callback')).toEqual({
    callbackUrl: 'http://127.0.0.1/new',
  });
});

test('an app password is sent without its blanks, and a refusal is told in the server’s words', async () => {
  const { bodyOf } = await open({
    'POST /integrations/yahoo/connect-password': refuse(400, 'Yahoo mailboxes cannot be connected yet.'),
  });
  const dialog = await connect('Yahoo Mail');
  await userEvent.type(dialog.getByLabelText('Yahoo email address'), ' office@yahoo.com ');
  await userEvent.type(dialog.getByLabelText('App password'), 'abcd efg');
  const submit = dialog.getByRole('button', { name: 'Connect Email Account' });
  await userEvent.click(submit);
  await dialog.findByText(/Enter the app password generated by Yahoo/);
  await userEvent.type(dialog.getByLabelText('App password'), 'h ijkl');
  await userEvent.click(submit);
  await dialog.findByText('Yahoo mailboxes cannot be connected yet.');
  expect(bodyOf('POST /integrations/yahoo/connect-password')).toEqual({
    email: 'office@yahoo.com',
    appPassword: 'abcdefghijkl',
  });
});

test.each([
  ['?waba_id=7', 'WhatsApp connected: +91 98200 11200', { wabaId: '7' }],
  ['?error=cancelled', /Setup wasn't completed/, undefined],
  ['?error=new_number_not_supported', /pick that number instead/, undefined],
  ['', /couldn't connect your WhatsApp number/, undefined],
])('a WhatsApp sign-up that ends with "%s"', async (query, told, sentBody) => {
  const { bodyOf } = await open(
    {
      'GET /integrations/whatsapp/connect-url': { url: 'https://signup.example', redirectUri: '' },
      'POST /integrations/whatsapp/embedded-signup/complete': { label: '+91 98200 11200' },
    },
    { openWindow: async () => ({ success: true, callbackUrl: `https://backend.example/done${query}` }) },
  );
  const dialog = await connect('WhatsApp Business API');
  await userEvent.click(dialog.getByRole('button', { name: 'Connect existing account' }));
  await screen.findByText(told);
  expect(bodyOf('POST /integrations/whatsapp/embedded-signup/complete')).toEqual(sentBody);
});

test('calls are recorded as the server says, not as somebody clicked', async () => {
  const { bodyOf } = await open({ 'PUT /huddles/settings': refuse(500) });
  await userEvent.click(await screen.findByRole('button', { name: 'Recording: Off' }));
  await userEvent.click(await screen.findByRole('menuitemcheckbox', { name: 'Always record' }));
  await waitFor(() => expect(bodyOf('PUT /huddles/settings')).toEqual({ huddleRecordingMode: 'ALWAYS' }));
  expect(await screen.findByRole('button', { name: 'Recording: Off' })).toBeDefined();
});
