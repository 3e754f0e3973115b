import type { TaskDto } from '@morvela/contract/tasks';
import { expect, test } from 'vitest';
import { aTask } from '../../testing/task.ts';
import { mapToTaskDetail } from '../taskMappers.ts';
import { type TaskEditFormValues, toFormValues, toTaskUpdate } from './taskUpdate.ts';

const plain = aTask({
  id: 't1',
  title: 'Audit',
  description: 'All books',
  clientId: 'c1',
  assignedToUserId: 'asha',
  dueDate: '2027-01-15T00:00:00.000Z',
  financialYear: 'FY 2026-27',
  globalRateCardId: 'audit',
  rateAmount: 7000,
});
const bargain: TaskDto = {
  ...plain,
  rateAmount: 5000,
  rateOriginalAmount: 7000,
  rateOverrideReason: 'Old friend',
};

test.each<[string, TaskDto, Partial<TaskEditFormValues>, object]>([
  ['blanks around a text', plain, { title: ' Audit ', description: 'All books ' }, {}],
  ['a new text', plain, { title: ' Audit 2027 ' }, { title: 'Audit 2027' }],
  [
    'cleared fields',
    plain,
    { clientId: '', assignedToUserId: '', dueDate: '', financialYear: '', description: '' },
    { clientId: null, assignedToUserId: null, dueDate: null, financialYear: null, description: '' },
  ],
  ['another day', plain, { dueDate: '2027-02-01' }, { dueDate: '2027-02-01T00:00:00.000Z' }],
  ['another entry of the scale', plain, { rateKey: 'g:return' }, { globalRateCardId: 'return' }],
  ['an agreed price', plain, { rateKey: 'rc:card' }, { rateCardId: 'card', globalRateCardId: null }],
  ['no billing', bargain, { isChargeable: false }, { isChargeable: false, globalRateCardId: null }],
  [
    'a price for this task',
    plain,
    { overrideEnabled: true, overrideAmount: '4999.999', overrideReason: ' Old friend ' },
    { priceOverrideAmount: 5000, priceOverrideReason: 'Old friend' },
  ],
  ['the same price', bargain, { overrideReason: 'Old friend ' }, {}],
  ['the usual price again', bargain, { overrideEnabled: false }, { priceOverrideAmount: null }],
  [
    'another service at the same price',
    bargain,
    { rateKey: 'g:return' },
    { globalRateCardId: 'return', priceOverrideAmount: 5000, priceOverrideReason: 'Old friend' },
  ],
  [
    'another service at its usual price',
    bargain,
    { rateKey: 'g:return', overrideEnabled: false },
    { globalRateCardId: 'return' },
  ],
])('%s: only the change is sent', (_change, dto, typed, expected) => {
  const initial = toFormValues(mapToTaskDetail(dto));
  expect(toTaskUpdate({ ...initial, ...typed }, initial)).toEqual(expected);
});

test('a due date that cannot be read leaves its field empty', () => {
  expect(toFormValues(mapToTaskDetail({ ...plain, dueDate: 'soon' })).dueDate).toBe('');
});
