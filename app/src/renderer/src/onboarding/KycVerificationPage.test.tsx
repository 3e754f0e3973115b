import { fakeBackend, refuse } from '../testing/fakeBackend.ts';
import { authUser } from '../testing/people.ts';
import { gstinChecksumChar } from '@morvela/contract/indianIdentifiers';
import { cleanup, render, screen, within } from '@testing-library/react';
import userEvent from '@testing-library/user-event';
import { Provider } from 'react-redux';
import { MemoryRouter, Route, Routes } from 'react-router';
import { afterEach, expect, test, vi } from 'vitest';
import { baseApi } from '../requests/baseApi.ts';
import { credentialsReceived } from '../session/authSlice.ts';
import { store } from '../store/store.ts';
import { KycVerificationPage } from './KycVerificationPage.tsx';

const GSTIN = `27AAKFS4821M1Z${gstinChecksumChar('27AAKFS4821M1Z')}`;
const FIRM = {
  id: 'f1',
  name: 'Sen & Rao',
  ownerName: 'Asha Sen',
  adminEmail: 'asha@sen.example',
  adminPhone: '+91 98200 11200',
  officeAddress: '12 Mall Road\nCivil Lines\nBehind the court',
  city: 'Ludhiana',
};

const openKyc = (answers: Record<string, unknown>) => {
  const sent = fakeBackend({
    'GET /firms/profile': FIRM,
    'GET /expertise': [{ code: 'GST', name: 'GST' }],
    ...answers,
  });
  const user = authUser('asha', { role: { firmStatus: 'OWNER_IDENTITY_PENDING' } });
  store.dispatch(credentialsReceived({ accessToken: 'token', user }));
  render(
    <Provider store={store}>
      <MemoryRouter initialEntries={['/kyc']}>
        <Routes>
          <Route path="/kyc" element={<KycVerificationPage />} />
          <Route path="/dashboard" element={<p>The dashboard</p>} />
        </Routes>
      </MemoryRouter>
    </Provider>,
  );
  return sent;
};

afterEach(() => {
  cleanup();
  store.dispatch(baseApi.util.resetApiState());
});

const field = (name: RegExp) => screen.getByLabelText<HTMLInputElement>(name);
const pick = async (option: string) =>
  userEvent.click(await screen.findByText(option, { selector: '.ant-select-item-option-content' }));
const choose = async (name: RegExp, option: string) => {
  await userEvent.click(field(name));
  if (!field(name).readOnly) await userEvent.keyboard(option.slice(0, 4));
  await pick(option);
};
const submit = () => userEvent.click(screen.getByRole('button', { name: /Complete KYC/ }));

test('what is known of the firm is there, the rest is asked for, and then the dashboard opens', async () => {
  let refusals = 1;
  const sent = openKyc({
    'PUT /firms/setup': () => (refusals-- > 0 ? refuse(400, 'This PAN is in use') : null),
  });
  await screen.findByDisplayValue('asha@sen.example');
  expect(field(/Owner Full Name/).value).toBe('Asha Sen');
  expect(field(/Address Line 2/).value).toBe('Civil Lines');

  await submit();
  expect(screen.getByText('Select at least one area of expertise.')).toBeDefined();
  expect(screen.getAllByText('Required')).toHaveLength(5);
  expect(document.activeElement).toBe(field(/Area of Expertise/));

  // Not by typing: the backend's answer to that would draw the list anew, maybe just before the click.
  await userEvent.click(field(/Area of Expertise/));
  await pick('GST');
  await userEvent.click(screen.getByRole('button', { name: 'Done' }));
  // Pasted with blanks, as it stands on the card.
  await userEvent.click(field(/PAN/));
  await userEvent.paste('aakfs 4821m');
  await choose(/Legal Constitution/, 'Sole Proprietorship');
  expect(screen.getByText(/for Sole Proprietorship it must be "P", not "F"/)).toBeDefined();
  await choose(/Legal Constitution/, 'Partnership');
  expect(field(/PAN/).getAttribute('aria-invalid')).toBeNull();
  await userEvent.click(within(screen.getByRole('radiogroup')).getByLabelText('Yes'));
  await userEvent.type(field(/GSTIN/), GSTIN.toLowerCase());
  await userEvent.type(field(/PIN Code/), '141001');
  await choose(/State/, 'Punjab');
  await submit();
  expect(await screen.findByText('This PAN is in use')).toBeDefined();
  await submit();
  expect(await screen.findByText('The dashboard')).toBeDefined();
  expect(store.getState().auth.firmStatus).toBe('ACTIVE');
  expect(sent.findLast(({ name }) => name === 'PUT /firms/setup')?.body).toEqual({
    ownerFullName: 'Asha Sen',
    mobileNumber: '+91 98200 11200',
    emailId: 'asha@sen.example',
    categories: ['GST'],
    firmPan: 'AAKFS4821M',
    legalConstitution: 'PARTNERSHIP',
    gstin: GSTIN,
    officeAddress: '12 Mall Road',
    officeAddress2: 'Civil Lines',
    pinCode: '141001',
    city: 'Ludhiana',
    state: 'Punjab',
  });
});

test('a firm that could not be loaded can be asked for again', async () => {
  const answers = { 'GET /firms/profile': refuse(500, 'Busy') as unknown };
  openKyc(answers);
  await screen.findByText('What we know of your firm could not be loaded.');
  await userEvent.type(field(/Owner Full Name/), 'Asha S. Sen');
  fakeBackend({ 'GET /firms/profile': FIRM, 'GET /expertise': [] });
  await userEvent.click(screen.getByRole('button', { name: 'Try again' }));
  await screen.findByDisplayValue('asha@sen.example');
  expect(field(/Owner Full Name/).value).toBe('Asha S. Sen');
});

test('whoever signed in with the wrong account finds a way out', async () => {
  openKyc({});
  await userEvent.click(screen.getByRole('button', { name: 'Sign out' }));
  await vi.waitFor(() => expect(store.getState().auth.status).toBe('unauthenticated'));
});
