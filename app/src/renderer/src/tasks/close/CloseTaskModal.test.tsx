import { aTask } from '../../testing/task.ts';
import { fakeBackend, refuse } from '../../testing/fakeBackend.ts';
import type { TaskDto } from '@morvela/contract/tasks';
import { cleanup, render, screen, waitFor } from '@testing-library/react';
import userEvent from '@testing-library/user-event';
import { Provider } from 'react-redux';
import { afterEach, expect, test, vi } from 'vitest';
import { baseApi } from '../../requests/baseApi.ts';
import { store } from '../../store/store.ts';
import { mapToTaskDetail } from '../taskMappers.ts';
import { CloseTaskModal } from './CloseTaskModal.tsx';

const STATUS = 'PATCH /tasks/t1/status';
const APPROVAL = 'POST /tasks/t1/approve-review';
const INVOICE = 'POST /invoices/from-task/t1';

const show = (task: Partial<TaskDto>, approvesReview: boolean, answers: Record<string, unknown> = {}) => {
  const sent = fakeBackend({ [STATUS]: null, [APPROVAL]: null, [INVOICE]: { id: 'i1' }, ...answers });
  const onClose = vi.fn<() => void>();
  const onCompleted = vi.fn<(invoiceId?: string) => void>();
  render(
    <Provider store={store}>
      <CloseTaskModal
        open
        task={mapToTaskDetail(aTask({ id: 't1', title: 'Audit', ...task }))}
        canClose
        approvesReview={approvesReview}
        onClose={onClose}
        onCompleted={onCompleted}
      />
    </Provider>,
  );
  const steps = () => sent.splice(0).map(({ name, body }) => [name, body]);
  return { steps, onClose, onCompleted };
};

const confirm = () => userEvent.click(screen.getByRole('button', { name: /Confirm &/ }));

afterEach(() => {
  cleanup();
  store.dispatch(baseApi.util.resetApiState());
});

test('a task is completed with its number, billed and closed; another try begins with the first step', async () => {
  let invoice: unknown = refuse(503);
  const { steps, onClose, onCompleted } = show({ isUdinApplicable: true, rateAmount: 7000 }, false, {
    [INVOICE]: () => invoice,
  });
  const udin = screen.getByLabelText<HTMLInputElement>(/UDIN Number/);
  await confirm();
  await screen.findByText('A UDIN number is required to complete this task.');
  await userEvent.type(udin, '19-304576 AKTSBN13');
  await confirm();
  await screen.findByText(/^Invalid UDIN/);
  expect(steps()).toEqual([]);

  await userEvent.type(udin, '599');
  await confirm();
  await screen.findByText('Failed to close the task. Please try again.');
  const completion = [STATUS, { status: 'COMPLETED', udinNumber: '19304576AKTSBN1359' }];
  expect(steps()).toEqual([completion, [INVOICE, undefined]]);

  invoice = { id: 'i1' };
  await confirm();
  await waitFor(() => expect(onClose).toHaveBeenCalledOnce());
  expect(steps()).toEqual([completion, [INVOICE, undefined], [STATUS, { status: 'CLOSED' }]]);
  expect(onCompleted.mock.calls).toEqual([['i1']]);
});

test.each<[string, Partial<TaskDto>, string[], unknown[]]>([
  ['a stored number goes along', { isUdinApplicable: true, udinNumber: 'U1' }, [], [{ udinNumber: 'U1' }]],
  ['without a fee there is no invoice', { isChargeable: false, rateAmount: 7000 }, [], [{}]],
  ['an invoice may wait', { rateAmount: 7000 }, ['Generate Invoice?'], [{}]],
])('approving a review: %s', async (_case, task, unticked, approval) => {
  const { steps, onCompleted } = show(task, true);
  for (const label of [...unticked, 'Also close this task']) await userEvent.click(screen.getByText(label));
  await userEvent.click(screen.getByRole('button', { name: 'Confirm & Approve' }));
  await waitFor(() => expect(onCompleted).toHaveBeenCalledWith(undefined));
  expect(steps()).toEqual([[APPROVAL, ...approval]]);
});
