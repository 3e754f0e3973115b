import { envelope, fakeBackend, type SentRequest } from '../testing/fakeBackend.ts'; // first
import { act, cleanup, renderHook, waitFor } from '@testing-library/react';
import { Provider } from 'react-redux';
import { afterEach, expect, test } from 'vitest';
import { store } from '../store/store.ts';
import { formatExpertise } from './formatExpertise.ts';
import { useExpertiseOptions } from './useExpertiseOptions.ts';

afterEach(cleanup);

test('areas of expertise read as words, whether the catalogue knows them or not', () => {
  expect([undefined, [], ['GST', 'BANK_AUDIT'], ['TAX_AUDIT', '']].map(formatExpertise)).toEqual([
    '—',
    '—',
    'GST, Bank Audit',
    'Tax Audit',
  ]);
});

const catalogue = Array.from({ length: 12 }, (_, index) => ({ code: `A${index}`, name: `Area ${index}` }));

test('a picker loads more as it is scrolled, and keeps what is chosen while it searches', async () => {
  fakeBackend({
    'GET /expertise': ({ params }: SentRequest) => {
      const [page, limit] = [Number(params.get('page')), Number(params.get('limit'))];
      const found = catalogue.filter(({ name }) => name.includes(params.get('search') ?? ''));
      const data = found.slice((page - 1) * limit, page * limit);
      return envelope({
        data,
        meta: { total: found.length, page, limit, lastPage: Math.ceil(found.length / limit) },
      });
    },
  });
  const { result } = renderHook(
    () => useExpertiseOptions({ pageSize: 10, selectedValues: ['A3', 'BANK_AUDIT'] }),
    { wrapper: ({ children }) => <Provider store={store}>{children}</Provider> },
  );
  const labels = () => result.current.options.map(({ label }) => label);
  await waitFor(() => expect(labels()).toHaveLength(11));
  expect(labels()[0]).toBe('Bank Audit');
  act(() => result.current.loadMore());
  await waitFor(() => expect(labels()).toHaveLength(13));
  expect(result.current.hasMore).toBe(false);

  act(() => result.current.onSearch('Area 11'));
  await waitFor(() => expect(labels()).toEqual(['Bank Audit', 'A3', 'Area 11']));
});
