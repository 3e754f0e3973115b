import { fakeBackend, refuse } from '../../testing/fakeBackend.ts';
import { cleanup, render, screen } from '@testing-library/react';
import { Provider } from 'react-redux';
import { MemoryRouter } from 'react-router';
import { afterEach, expect, test } from 'vitest';
import { baseApi } from '../../requests/baseApi.ts';
import { store } from '../../store/store.ts';
import '../../locales/catalogue.ts';
import type { TaskBillingMeta } from '../taskRecords.ts';
import { TaskBillingSummary } from './TaskBillingSummary.tsx';

afterEach(() => {
  cleanup();
  store.dispatch(baseApi.util.resetApiState());
});

test.each<[string, TaskBillingMeta, unknown, string]>([
  ['its own rate', { amount: 1234.5, gstRate: 18 }, {}, 'Total (incl. GST)₹1,456.71'],
  ['a rate of nothing', { amount: 1000, gstRate: 0 }, { gstRate: 18 }, 'Total (incl. GST)₹1,000'],
  ["the firm's rate", { amount: 1000 }, { gstRate: 5 }, 'Total (incl. GST)₹1,050'],
  ['a firm without a rate', { amount: 1000 }, {}, 'Total (incl. GST)₹1,180'],
  ['no rate to be had', { amount: 1000 }, refuse(403), 'Total Billable₹1,000'],
  ['no fee', { gstRate: 18 }, {}, 'Total Billable—'],
])('the total with %s', async (_rate, meta, settings, total) => {
  fakeBackend({ 'GET /settings': settings });
  render(
    <Provider store={store}>
      <MemoryRouter>
        <TaskBillingSummary meta={meta} hasRateCard />
      </MemoryRouter>
    </Provider>,
  );
  const label = await screen.findByText(total.replace(/[₹—].*/, ''));
  expect(label.parentElement?.textContent).toBe(total);
});
