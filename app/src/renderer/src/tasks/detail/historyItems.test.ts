import type { TaskHistoryEntry, TaskHistoryState } from '@morvela/contract/tasks';
import { render } from '@testing-library/react';
import { expect, test } from 'vitest';
import { aTask } from '../../testing/task.ts';
import { taskTriageTexts } from '../../locales/enTaskTriage.ts';
import { getAssigneeMeta } from '../../users/assigneeMeta.ts';
import { mapToTaskDetail } from '../taskMappers.ts';
import { historyItems } from './historyItems.tsx';

const file = { id: 'f1', fileName: 'a.pdf', fileUrl: 'https://files/a.pdf' };
const created = aTask({ id: 't1', clientName: 'Rao Mills', createdByUserId: 'u1', attachments: [file] });

const lines = (entries: TaskHistoryEntry[], task = created) =>
  historyItems(entries, {
    task: mapToTaskDetail(task),
    t: taskTriageTexts.t,
    resolveAssignee: userId => getAssigneeMeta(userId, userId === 'u1' ? 'asha  rao' : undefined),
    openAttachment: () => {},
  });

type Change = [action: string, before: TaskHistoryState | null, after: TaskHistoryState | null, text: string];

test.each<Change>([
  [
    'STATUS_CHANGED',
    { status: 'OVERDUE' },
    { status: 'COMPLETED' },
    'Status changed from In Progress to Done',
  ],
  ['STATUS_CHANGED', null, { status: 'COMPLETED' }, 'Status changed to Done'],
  ['REVIEW_SUBMITTED', null, null, 'Submitted for review'],
  ['REVIEW_APPROVED', null, null, 'Review approved'],
  ['REVIEW_RETURNED', null, null, 'Returned for rework'],
  ['COMMENT_ADDED', null, { commentSnippet: 'Ask <her>' }, 'Added comment: "Ask <her>"'],
  ['COMMENT_ADDED', null, null, 'Comment added'],
  ['ATTACHMENT_ADDED', null, { id: 'f1', fileName: 'a.pdf' }, 'Uploaded attachment: a.pdf'],
  ['ATTACHMENT_ADDED', null, { id: 'f2', fileName: 'gone.pdf' }, 'Uploaded attachment: gone.pdf'],
  ['ATTACHMENT_ADDED', null, null, 'Attachment uploaded'],
  ['ATTACHMENT_REMOVED', { fileName: 'a.pdf' }, null, 'Removed attachment: a.pdf'],
  ['ATTACHMENT_REMOVED', null, null, 'Attachment removed'],
  ['ASSIGNED', null, { assigneeName: 'Asha' }, 'Reassigned from Unassigned to Asha'],
  ['REASSIGNED', { assigneeName: 'Asha' }, { assigneeName: null }, 'Reassigned from Asha to Unassigned'],
  ['REASSIGNMENT_REQUESTED', null, { reason: 'On leave' }, 'Requested reassignment: "On leave"'],
  ['REASSIGNMENT_REQUESTED', null, null, 'Requested task reassignment'],
  ['REASSIGNMENT_REQUEST_REJECTED', null, { rejectReason: 'No' }, 'Declined reassignment request: "No"'],
  ['REASSIGNMENT_REQUEST_REJECTED', null, null, 'Declined reassignment request'],
  ['REASSIGNMENT_REQUEST_CANCELLED', null, null, 'Cancelled reassignment request'],
  ['UPDATED', null, null, 'Task details updated'],
  ['UPDATED', null, { updatedFields: ['clientId', 'udinNumber'] }, 'Updated Client, UDIN number'],
  ['UPDATED', null, { updatedFields: ['priceOverrideAmount'] }, 'Updated price override amount'],
  [
    'TASK_UPDATED',
    { dueDate: '2025-01-01T00:00:00Z' },
    { updatedFields: ['title', 'dueDate'], dueDate: '2025-01-05T00:00:00Z' },
    'Updated Task Title, Due Date (due date 01-Jan-2025 → 05-Jan-2025)',
  ],
  [
    'UPDATED',
    { dueDate: '2025-01-01T00:00:00Z' },
    { updatedFields: ['dueDate'], dueDate: null },
    'Updated Due Date (due date 01-Jan-2025 → —)',
  ],
  ['SOME_NEW_EVENT', null, null, 'some new event'],
])('%s from %j to %j', (action, previousState, newState, text) => {
  const [line] = lines([{ action, previousState, newState, createdAt: '2025-01-05T10:00:00Z' }]);
  expect(line?.plainText).toBe(`${text} · Unassigned`);
  expect(render(line?.content).container.textContent).toBe(line?.plainText);
});

test.each<[Partial<TaskHistoryEntry>, string]>([
  [{ userName: ' audit  desk ', userId: 'u1' }, 'Audit Desk created task'],
  [{ user: { name: 'e-filing team' } }, 'E-filing Team created task'],
  [{ userId: 'u1' }, 'Asha Rao created task'],
  [{ userId: 'u2' }, 'Staff User created task'],
])('the actor of %j', (who, text) => {
  const [line] = lines([{ action: 'CREATED', createdAt: '2025-01-05T10:00:00Z', ...who }]);
  expect(line?.plainText).toBe(text);
});

test('without a history, a task tells who made it', () => {
  expect(lines([]).map(line => line.plainText)).toEqual(['Asha Rao created task']);
  expect(lines([], { ...created, createdByUserId: '' })[0]?.plainText).toBe('Task created — Rao Mills');
});
