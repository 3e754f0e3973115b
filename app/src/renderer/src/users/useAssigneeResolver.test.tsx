import { fakeBackend } from '../testing/fakeBackend.ts';
import { authUser } from '../testing/people.ts';
import { act, renderHook, waitFor } from '@testing-library/react';
import type { ReactNode } from 'react';
import { Provider } from 'react-redux';
import { expect, test } from 'vitest';
import { store } from '../store/store.ts';
import { credentialsReceived } from '../session/authSlice.ts';
import { useAssigneeResolver } from './useAssigneeResolver.ts';

const WithStore = ({ children }: { children: ReactNode }) => <Provider store={store}>{children}</Provider>;

const resolverFor = (permissions: string[]) => {
  const user = authUser('me', { role: { permissions } });
  act(() => void store.dispatch(credentialsReceived({ accessToken: 'token', user })));
  return renderHook(useAssigneeResolver, { wrapper: WithStore });
};

test('names come from the member list for whoever may see it, else from the caller', async () => {
  const sent = fakeBackend({ 'GET /users': [{ userId: 'u1', name: 'Asha Rao' }] });
  const other = resolverFor(['clients:view']);
  expect(other.result.current('u1', 'Asha').name).toBe('Asha');
  expect(other.result.current('', 'Asha').name).toBe('Unassigned');
  expect(sent).toEqual([]);
  other.unmount();

  const { result, rerender } = resolverFor(['tasks:update']);
  await waitFor(() => expect(result.current('u1', 'Asha').name).toBe('Asha Rao'));
  expect(result.current('u2').name).toBe('Staff User');
  expect(sent[0]?.params.toString()).toBe('limit=100&includePartners=true');
  const resolve = result.current;
  rerender();
  expect(result.current).toBe(resolve);
});
