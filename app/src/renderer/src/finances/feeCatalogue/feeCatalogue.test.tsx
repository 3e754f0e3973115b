import { fakeBackend, refuse } from '../../testing/fakeBackend.ts';
import { cleanup, render, screen, within } from '@testing-library/react';
import userEvent from '@testing-library/user-event';
import { Provider } from 'react-redux';
import { afterEach, expect, test } from 'vitest';
import { baseApi } from '../../requests/baseApi.ts';
import { store } from '../../store/store.ts';
import { IcaiCatalogueSection } from './IcaiCatalogueSection.tsx';

afterEach(() => {
  cleanup();
  store.dispatch(baseApi.util.resetApiState());
});

const show = () =>
  render(
    <Provider store={store}>
      <IcaiCatalogueSection />
    </Provider>,
  );

const price = () => screen.findByLabelText<HTMLInputElement>('Your Firm Rate: GSTR-9');
const buttonsBeside = async () => {
  const form = (await price()).closest('form');
  return within(form!)
    .queryAllByRole('button')
    .map(({ textContent }) => textContent);
};

test('a price typed by hand is applied, and one typed meanwhile is kept', async () => {
  const rate = { globalRateCardId: 'g', name: 'GSTR-9', section: 'GST', globalAmount: 9000 };
  const rates = [{ ...rate, firmAmount: null as number | null }];
  let answer = Promise.withResolvers<unknown>();
  const sent = fakeBackend({
    'GET /rate-cards/city-class': { cityClass: 'B' },
    'GET /rate-cards/effective': () => structuredClone(rates),
    'PUT /rate-cards/effective/g': () => answer.promise,
  });
  show();
  await userEvent.type(await price(), '12345678');
  expect((await price()).value).toBe('1234567');
  await userEvent.clear(await price());
  expect(await buttonsBeside()).toEqual([]);

  await userEvent.type(await price(), '9500{Enter}');
  answer.resolve(refuse(500));
  await screen.findByText('Could not save that rate. Please try again.');
  expect([(await price()).value, await buttonsBeside()]).toEqual(['9500', ['Apply']]);

  answer = Promise.withResolvers();
  await userEvent.type(await price(), '{Enter}');
  await userEvent.type(await price(), '0');
  rates[0]!.firmAmount = 9500;
  answer.resolve({});
  await screen.findByText((_, node) => node?.textContent === '1 Firm Rates Set');
  expect([(await price()).value, await buttonsBeside()]).toEqual(['95000', ['Apply']]);
  expect(sent.findLast(({ name }) => name.startsWith('PUT'))?.body).toEqual({ amount: 9500 });

  await userEvent.type(await price(), '{Backspace}');
  expect(await buttonsBeside()).toEqual(['Reset']);
});
