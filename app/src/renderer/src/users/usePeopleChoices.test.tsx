import { fakeBackend, type SentRequest } from '../testing/fakeBackend.ts'; // first
import type { FirmUser } from '@morvela/contract/users';
import { cleanup, renderHook, waitFor } from '@testing-library/react';
import { Provider } from 'react-redux';
import { afterEach, expect, test } from 'vitest';
import { store } from '../store/store.ts';
import { usePeopleChoices } from './usePeopleChoices.ts';

afterEach(cleanup);

const people: FirmUser[] = Array.from({ length: 150 }, (_, index) => ({
  userId: `u${index}`,
  name: `Colleague ${index}`,
  email: `c${index}@rao.example`,
  role: 'Staff',
}));

test('in a large firm, a search and a choice find people beyond the first hundred', async () => {
  fakeBackend({
    'GET /users': ({ params }: SentRequest) =>
      people
        .filter(({ userId }) => [null, userId].includes(params.get('userId')))
        .filter(({ name }) => name.includes(params.get('search') ?? ''))
        .slice(0, Number(params.get('limit'))),
  });
  const { result, rerender } = renderHook(
    ({ typed }) => usePeopleChoices(typed, { skip: false, chosenId: 'u149' }),
    {
      initialProps: { typed: '' },
      wrapper: ({ children }) => <Provider store={store}>{children}</Provider>,
    },
  );
  const names = () => result.current.people.map(({ name }) => name);
  await waitFor(() => expect(names()).toHaveLength(101));
  expect(names()).toContain('Colleague 149');
  rerender({ typed: 'Colleague 12' });
  await waitFor(() => expect(names()).toContain('Colleague 125'));
});
