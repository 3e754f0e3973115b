import { fakeBackend, type SentRequest } from '../../testing/fakeBackend.ts';
import { cleanup, render, screen, within } from '@testing-library/react';
import userEvent from '@testing-library/user-event';
import { ConfigProvider } from 'antd';
import type { ReactNode } from 'react';
import { Provider } from 'react-redux';
import { MemoryRouter } from 'react-router';
import { baseApi } from '../../requests/baseApi.ts';
import { credentialsReceived } from '../../session/authSlice.ts';
import { store } from '../../store/store.ts';
import { authUser } from '../../testing/people.ts';

type Setting = { permissions: string[]; answers: Record<string, unknown>; path?: string };

/** A part of the HR page as Asha sees it, with these rights. Answers what is sent from then on. */
export const showTab = (
  view: ReactNode,
  { permissions, answers, path = '/hrms' }: Setting,
): SentRequest[] => {
  const sent = fakeBackend(answers);
  const user = authUser('asha', { role: { permissions } });
  store.dispatch(credentialsReceived({ accessToken: 'access', user }));
  render(
    <Provider store={store}>
      <ConfigProvider theme={{ token: { motion: false } }}>
        <MemoryRouter initialEntries={[path]}>{view}</MemoryRouter>
      </ConfigProvider>
    </Provider>,
  );
  return sent;
};

export const leaveTab = () => {
  cleanup();
  store.dispatch(baseApi.util.resetApiState());
};

export const press = async (name: string | RegExp) =>
  userEvent.click(await screen.findByRole('button', { name }));

/** The table's row in which this text stands. */
export const rowOf = async (text: string) => {
  const row = (await screen.findByText(text)).closest('tr');
  if (!row) throw new Error(`${text} stands in no table`);
  return within(row);
};

export const choose = async (field: string | RegExp, option: string) => {
  await userEvent.click(screen.getByRole('combobox', { name: field }));
  const options = await screen.findAllByText(option, { selector: '.ant-select-item-option *' });
  await userEvent.click(options.at(-1) as Element);
};
