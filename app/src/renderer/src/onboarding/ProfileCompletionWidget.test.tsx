import { fakeBackend } from '../testing/fakeBackend.ts';
import type { FirmProfileCompletion, SetupAction } from '@morvela/contract/firm';
import { act, cleanup, render, screen } from '@testing-library/react';
import userEvent from '@testing-library/user-event';
import { Provider } from 'react-redux';
import { MemoryRouter, useLocation } from 'react-router';
import { afterEach, expect, test } from 'vitest';
import { baseApi } from '../requests/baseApi.ts';
import { store } from '../store/store.ts';
import { ProfileCompletionWidget } from './ProfileCompletionWidget.tsx';

const action = (key: string, change: Partial<SetupAction> = {}): SetupAction => ({
  key,
  title: `Do ${key}`,
  isCompleted: false,
  route: '/settings',
  queryParam: '',
  isLocked: false,
  ...change,
});

const record = (
  actions: SetupAction[],
  change: Partial<FirmProfileCompletion> = {},
): FirmProfileCompletion => ({
  canView: true,
  isComplete: false,
  overallPercentage: 40,
  completedActionsCount: 1,
  totalActionsCount: 3,
  modules: [{ key: 'firm', title: 'Firm', percentage: 40, actions }],
  ...change,
});

const Address = () => {
  const { pathname, search } = useLocation();
  return <p data-testid="address">{pathname + search}</p>;
};

const showWidget = async (completion: FirmProfileCompletion) => {
  fakeBackend({ 'GET /firms/profile-completion': completion });
  render(
    <Provider store={store}>
      <MemoryRouter>
        <ProfileCompletionWidget />
        <Address />
      </MemoryRouter>
    </Provider>,
  );
  await act(async () => Promise.all(store.dispatch(baseApi.util.getRunningQueriesThunk())));
};

afterEach(() => {
  cleanup();
  store.dispatch(baseApi.util.resetApiState());
});

test.each([
  ['who may not see it', record([action('bankAccount')], { canView: false })],
  ['once the server calls it complete', record([action('bankAccount')], { isComplete: true })],
  ['at 100%', record([action('bankAccount')], { overallPercentage: 100 })],
  ['when every action counts as done', record([action('bankAccount')], { completedActionsCount: 3 })],
  ['when nothing is left to do', record([action('bankAccount', { isCompleted: true })])],
])('nothing shows to those %s', async (_when, completion) => {
  await showWidget(completion);
  expect(screen.queryByRole('button')).toBeNull();
});

test('the dialog leads to what is still to do', async () => {
  await showWidget(
    record([
      action('firmKyc', { isCompleted: true }),
      action('bankAccount', { queryParam: 'panel=invoice' }),
      action('hrmsSetup', { isLocked: true }),
    ]),
  );
  expect(screen.getByText('2 actions remaining')).toBeDefined();
  await userEvent.click(screen.getByRole('button', { name: 'Complete Setup' }));
  expect(screen.getByText('Enable HRMS first')).toBeDefined();
  const starts = screen.getAllByText('Start');
  expect(starts).toHaveLength(1);
  await userEvent.click(starts[0]!);
  await expect.poll(() => screen.getByTestId('address').textContent).toBe('/settings?panel=invoice');
});
