import { fakeBackend } from '../../testing/fakeBackend.ts';
import { cleanup, render, screen, waitFor } from '@testing-library/react';
import userEvent from '@testing-library/user-event';
import { Provider } from 'react-redux';
import { afterEach, expect, test } from 'vitest';
import { hasUnsavedInput, startUnsavedInputTracking } from '../../forms/unsavedInputTracking.ts';
import { baseApi } from '../../requests/baseApi.ts';
import { store } from '../../store/store.ts';
import { ClientRateCard } from './ClientRateCard.tsx';

afterEach(() => {
  cleanup();
  store.dispatch(baseApi.util.resetApiState());
});

const rate = (id: string, globalAmount: number, clientAmount: number | null = null) => ({
  globalRateCardId: id,
  name: `Service ${id}`,
  section: 'Audit',
  category: 'GST',
  source: clientAmount === null ? 'GLOBAL' : 'CLIENT',
  globalAmount,
  firmAmount: null,
  clientAmount,
  effectiveAmount: clientAmount ?? globalAmount,
});

const price = (name: string) => screen.findByLabelText<HTMLInputElement>(`Client Rate: Service ${name}`);

test('only prices that differ are saved, and those that don’t any more are given up', async () => {
  startUnsavedInputTracking();
  const sent = fakeBackend({
    'GET /rate-cards/effective': [rate('a', 1000), rate('b', 2000, 2500), rate('c', 3000, 3500)],
    'PUT /rate-cards/effective/a': {},
    'DELETE /rate-cards/effective/b': {},
  });
  render(
    <Provider store={store}>
      <ClientRateCard clientId="c1" clientName="Mehta" />
    </Provider>,
  );
  await userEvent.clear(await price('a'));
  await userEvent.paste('₹12,34,56,789');
  expect((await price('a')).value).toBe('1234567');
  await userEvent.clear(await price('b'));
  expect(hasUnsavedInput()).toBe(true);
  await userEvent.click(screen.getByRole('button', { name: 'Save Rate Card' }));
  await waitFor(() =>
    expect(sent.filter(({ name }) => !name.startsWith('GET')).map(({ name, body }) => [name, body])).toEqual([
      ['PUT /rate-cards/effective/a', { clientId: 'c1', amount: 1_234_567 }],
      ['DELETE /rate-cards/effective/b', undefined],
    ]),
  );
  // Whoever leaves now is not asked about lost text.
  await waitFor(() => expect(hasUnsavedInput()).toBe(false));
});
