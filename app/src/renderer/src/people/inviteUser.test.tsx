import { fakeBackend, refuse } from '../testing/fakeBackend.ts'; // first
import type { FirmUser } from '@morvela/contract/users';
import { cleanup, render, screen } from '@testing-library/react';
import userEvent from '@testing-library/user-event';
import { useState } from 'react';
import { Provider } from 'react-redux';
import { afterEach, expect, test } from 'vitest';
import { baseApi } from '../requests/baseApi.ts';
import { store } from '../store/store.ts';
import { InviteUserModal } from './InviteUserModal.tsx';

afterEach(() => {
  cleanup();
  store.dispatch(baseApi.util.resetApiState());
});

const PASSWORD = 'mbRt-9kQx-Tz4w';
const ROLES = [
  { id: 'a0000000-0000-4000-8000-000000000001', name: 'Managing Partner' },
  { id: 'a0000000-0000-4000-8000-000000000002', name: 'Staff' },
  { id: 'a0000000-0000-4000-8000-000000000003', name: 'Client' },
];
const MEERA: FirmUser = {
  userId: 'b0000000-0000-4000-8000-000000000001',
  name: 'Meera Kulkarni',
  email: 'meera@rao.example',
  phone: '+91 98200 11203',
  role: 'Partner',
};

const field = (name: RegExp | string) => screen.getByRole<HTMLInputElement>('textbox', { name });
const press = (name: RegExp | string) => userEvent.click(screen.getByRole('button', { name }));
const fill = async (name: RegExp, text: string) => {
  await userEvent.clear(field(name));
  await userEvent.click(field(name));
  await userEvent.paste(text);
};
const choose = async (list: RegExp, option: string) => {
  await userEvent.click(screen.getByRole('combobox', { name: list }));
  await userEvent.click(await screen.findByTitle(option));
};

const Roster = () => {
  const [isOpen, setIsOpen] = useState(true);
  return (
    <Provider store={store}>
      <button onClick={() => setIsOpen(true)}>Invite</button>
      <InviteUserModal open={isOpen} onClose={() => setIsOpen(false)} />
    </Provider>
  );
};

test('a new colleague’s password is shown once, and is nowhere afterwards', async () => {
  let answer: unknown = refuse(409, 'A user with this email already exists', 'EMAIL_TAKEN');
  const sent = fakeBackend({
    'GET /roles': ROLES,
    'GET /users': [MEERA],
    'GET /expertise': [],
    'POST /users/invite': () => answer,
  });
  render(<Roster />);
  await press('Add User');
  for (const missing of [
    'Name is required',
    'Email is required',
    'Phone number is required',
    'Role is required',
  ])
    await screen.findByText(missing);

  await fill(/Full Name/, 'Tara Bose');
  await fill(/Email/, 'Meera@Rao.example');
  await screen.findByText('A user with this email already exists');
  await fill(/Email/, 'Tara@Rao.example');
  await fill(/Phone/, '9820011203');
  await screen.findByText('A user with this phone number already exists');
  await fill(/Phone/, '+91 98200 11299');
  await choose(/Reports To/, 'Meera Kulkarni (Partner)');
  await choose(/Role/, 'Managing Partner');
  expect(screen.queryByTitle('Client')).toBeNull();
  expect(screen.queryByRole('combobox', { name: /Reports To/ })).toBeNull();

  // Somebody whom the screen doesn't know of.
  await press('Add User');
  await screen.findByText('A user with this email already exists');
  answer = { userId: 'u9', credentials: { email: 'tara@rao.example', password: PASSWORD } };
  await press('Add User');
  await screen.findByText(PASSWORD);
  expect(sent.findLast(({ name }) => name === 'POST /users/invite')?.body).toEqual({
    name: 'Tara Bose',
    email: 'tara@rao.example',
    phone: '9820011299',
    roleId: ROLES[0]?.id,
    expertise: [],
    reportsToUserId: null,
  });
  expect(JSON.stringify(store.getState())).not.toContain(PASSWORD);

  await press('Done');
  await userEvent.click(screen.getByText('Invite'));
  expect(field(/Full Name/).value).toBe('');
  expect(document.body.textContent).not.toContain(PASSWORD);
});
