import { fakeBackend, refuse } from '../../testing/fakeBackend.ts';
import type { FirmRecord } from '@morvela/contract/firm';
import { type Permission, PERMISSIONS } from '@morvela/contract/permissions';
import { cleanup, render, screen, waitFor } from '@testing-library/react';
import userEvent from '@testing-library/user-event';
import { Provider } from 'react-redux';
import { afterEach, expect, test } from 'vitest';
import { baseApi } from '../../requests/baseApi.ts';
import { credentialsReceived } from '../../session/authSlice.ts';
import { store } from '../../store/store.ts';
import { authUser } from '../../testing/people.ts';
import { FirmProfilePanel } from './FirmProfilePanel.tsx';

afterEach(() => {
  cleanup();
  store.dispatch(baseApi.util.resetApiState());
});

const firm: FirmRecord = {
  id: 'firm-1',
  name: 'Rao & Associates',
  officeAddress: '4th Floor\nMeher Chambers\nBallard Estate',
  city: 'Mumbai',
  state: 'Maharashtra',
  pinCode: '400001',
  onboardingStatus: 'ACTIVE',
};

const open = (
  answers: Record<string, unknown>,
  permissions: Permission[] = [PERMISSIONS.SETTINGS_UPDATE],
) => {
  store.dispatch(
    credentialsReceived({ accessToken: 'token', user: authUser('asha', { role: { permissions } }) }),
  );
  const sent = fakeBackend(answers);
  render(
    <Provider store={store}>
      <FirmProfilePanel />
    </Provider>,
  );
  return { saved: () => sent.filter(({ name }) => name.startsWith('PUT')).map(({ body }) => body) };
};

const field = (label: RegExp) => screen.findByRole<HTMLInputElement>('textbox', { name: label });
const alerts = () => screen.getAllByRole('alert').map(({ textContent }) => textContent);
const saveButton = () => screen.getByRole<HTMLButtonElement>('button', { name: /Save|loading/ });

test('what is typed while a save runs is kept for the next one, and no line of the address is lost', async () => {
  let stored = firm;
  const running = Promise.withResolvers<void>();
  const { saved } = open({
    'GET /firms/profile': () => stored,
    'PUT /firms/profile/update': async ({ body }: { body: FirmRecord }) => {
      await running.promise;
      stored = { ...stored, ...body };
      return stored;
    },
  });
  const city = await field(/City/);
  await userEvent.clear(city);
  await userEvent.type(city, 'Pune{Enter}');
  await userEvent.type(await field(/Address Line 2/), ' B');
  running.resolve();
  await waitFor(() => expect(saveButton().textContent).toBe('Save Changes'));
  expect(saved()).toEqual([{ city: 'Pune' }]);
  expect((await field(/Address Line 2/)).value).toBe('Meher Chambers B');

  await userEvent.click(saveButton());
  await waitFor(() => expect(saveButton().textContent).toBe('Saved ✓'));
  expect(saved()[1]).toEqual({ officeAddress: '4th Floor\nMeher Chambers B\nBallard Estate' });
});

test('nothing is saved over a profile that could not be loaded', async () => {
  let answer: unknown = refuse(500);
  const { saved } = open({ 'GET /firms/profile': () => answer });
  await userEvent.type(await field(/City/), 'Pune{Enter}');
  expect(saveButton().disabled).toBe(true);
  expect(saved()).toEqual([]);

  answer = firm;
  await userEvent.click(screen.getByRole('button', { name: 'Try again' }));
  await waitFor(async () => expect((await field(/Pin Code/)).value).toBe('400001'));
  expect((await field(/City/)).value).toBe('Pune');
});

test('a save that finds a wrong field says so, and keeps what was typed after a refusal', async () => {
  const { saved } = open({
    'GET /firms/profile': firm,
    'PUT /firms/profile/update': refuse(409, 'The GSTIN is on record and can no longer be changed.'),
  });
  const year = await field(/Year/);
  await userEvent.type(year, '1899{Enter}');
  await waitFor(() => expect(alerts()).toContainEqual(expect.stringMatching(/between 1900 and/)));
  expect(saved()).toEqual([]);

  await userEvent.clear(year);
  await userEvent.type(year, '1900{Enter}');
  await screen.findByText(/The GSTIN is on record/);
  expect(year.value).toBe('1900');
});

test('whoever may only look changes nothing', async () => {
  open({ 'GET /firms/profile': firm }, [PERMISSIONS.SETTINGS_VIEW]);
  expect((await field(/City/)).disabled).toBe(true);
  expect(screen.queryByRole('button', { name: /Save/ })).toBeNull();
});

test('a save that fails once the panel is out of sight is told by a toast', async () => {
  const answer = Promise.withResolvers<unknown>();
  open({ 'GET /firms/profile': firm, 'PUT /firms/profile/update': () => answer.promise });
  await userEvent.type(await field(/City/), ' 1{Enter}');
  cleanup();
  answer.resolve(refuse(409, 'Somebody else is at it.'));
  expect(await screen.findByText('Somebody else is at it.')).toBeTruthy();
});
