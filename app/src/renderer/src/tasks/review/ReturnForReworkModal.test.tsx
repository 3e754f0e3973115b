import { aTask } from '../../testing/task.ts';
import { fakeBackend, refuse } from '../../testing/fakeBackend.ts';
import { cleanup, render, screen, waitFor } from '@testing-library/react';
import userEvent from '@testing-library/user-event';
import { Provider } from 'react-redux';
import { afterEach, expect, test, vi } from 'vitest';
import { store } from '../../store/store.ts';
import { mapToTaskDetail } from '../taskMappers.ts';
import { ReturnForReworkModal } from './ReturnForReworkModal.tsx';

afterEach(cleanup);

const submit = () => userEvent.click(screen.getByRole('button', { name: /Return to Assignee$/ }));

test('a task goes back with a comment, which a refusal leaves in its field', async () => {
  vi.spyOn(console, 'error').mockReturnValue();
  let answer: unknown = refuse(403, 'Only a reviewer can return this task');
  const sent = fakeBackend({ 'POST /tasks/t1/return-review': () => answer });
  const onSuccess = vi.fn<() => void>();
  render(
    <Provider store={store}>
      <ReturnForReworkModal
        open
        task={mapToTaskDetail(aTask({ id: 't1', title: 'Audit' }))}
        onClose={() => {}}
        onSuccess={onSuccess}
      />
    </Provider>,
  );
  const comment = screen.getByRole<HTMLTextAreaElement>('textbox', { name: /What needs to change/ });
  await userEvent.type(comment, '  ');
  await submit();
  await screen.findByText('Explain what needs rework');
  expect(sent).toEqual([]);

  await userEvent.type(comment, 'Attach the ledger ');
  await submit();
  await screen.findByText('Only a reviewer can return this task');
  expect(comment.value).toBe('  Attach the ledger ');

  answer = null;
  await submit();
  await waitFor(() => expect(onSuccess).toHaveBeenCalledOnce());
  expect(sent.at(-1)?.body).toEqual({ comment: 'Attach the ledger' });
});
