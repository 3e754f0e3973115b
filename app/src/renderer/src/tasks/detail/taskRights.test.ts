import { PERMISSIONS } from '@morvela/contract/permissions';
import type { TaskDto } from '@morvela/contract/tasks';
import { expect, test } from 'vitest';
import { aTask } from '../../testing/task.ts';
import { mapToTaskDetail } from '../taskMappers.ts';
import { statusChoices, type TaskRights, taskRights, type TaskViewer } from './taskRights.ts';

const task = aTask({
  id: 't1',
  status: 'IN_PROGRESS',
  clientId: 'c1',
  createdByUserId: 'author',
  assignedToUserId: 'assignee',
  reportedToUserId: 'reviewer',
});
const inReview = { ...task, status: 'REVIEW', reviewSubmittedAt: '2025-01-05T10:00:00Z' };
const ownTask = { ...task, createdByUserId: 'assignee', is_owner: true };
const notATask = { ...task, status: 'NOT_A_TASK' };
const asked = {
  ...task,
  reassignmentRequest: { status: 'PENDING', requestedByUserId: 'assignee', requestedByName: '', reason: '' },
};

const viewer = (userId: string, permissions: string[] = [], roleCode = 'CA_EMPLOYEE'): TaskViewer => ({
  userId,
  roleCode,
  permissions: [PERMISSIONS.TASKS_UPDATE, ...permissions],
});
const author = viewer('author');
const assignee = viewer('assignee');
const reviewer = viewer('reviewer');
const colleague = viewer('colleague');
const manager = viewer('manager', [], 'MANAGING_PARTNER');

const DECIDED: (keyof TaskRights)[] = [
  'canClose',
  'canMoveToDone',
  'mustSubmitForReview',
  'decidesReview',
  'resolvesReassignment',
  'showsReassignmentBanner',
  'canDelete',
];

test.each<[string, TaskDto, string, TaskViewer, (keyof TaskRights)[]]>([
  ['an open task', task, 'its assignee', assignee, ['canMoveToDone', 'mustSubmitForReview']],
  ['an open task', task, 'its reviewer', reviewer, ['canClose', 'canMoveToDone']],
  ['an open task', task, 'a colleague', colleague, []],
  ['an open task', task, 'nobody in particular', { permissions: [] }, []],
  [
    'an open task',
    task,
    'a managing partner',
    manager,
    ['canClose', 'canMoveToDone', 'resolvesReassignment'],
  ],
  ['their own task', ownTask, 'its assignee', assignee, ['canClose', 'canMoveToDone', 'canDelete']],
  ['a task in review', inReview, 'its assignee', assignee, ['canMoveToDone', 'mustSubmitForReview']],
  ['a task in review', inReview, 'its reviewer', reviewer, ['canClose', 'canMoveToDone', 'decidesReview']],
  [
    'their own task in review',
    { ...inReview, is_owner: true },
    'its assignee',
    assignee,
    ['canClose', 'canMoveToDone', 'canDelete'],
  ],
  [
    'a task to be given away',
    asked,
    'its assignee',
    assignee,
    ['canMoveToDone', 'mustSubmitForReview', 'showsReassignmentBanner'],
  ],
  [
    'a task to be given away',
    { ...asked, is_owner: true },
    'its author',
    author,
    ['canClose', 'canMoveToDone', 'resolvesReassignment', 'showsReassignmentBanner', 'canDelete'],
  ],
  ['a task to be given away', asked, 'its reviewer', reviewer, ['canClose', 'canMoveToDone']],
  [
    'a task to be given away',
    { ...asked, assignedToUserId: 'manager' },
    'its assignee, a managing partner',
    manager,
    ['canClose', 'canMoveToDone', 'showsReassignmentBanner'],
  ],
])('%s gives %s … %s', (_task, dto, _person, person, expected) => {
  const rights = taskRights(mapToTaskDetail(dto), person);
  expect(DECIDED.filter(fact => rights[fact])).toEqual(expected);
});

test.each<[string, Partial<TaskDto>, TaskViewer[]]>([
  ['a person wrote', {}, [author]],
  ['the AI made', { isAiGenerated: true, source: 'EMAIL' }, [manager]],
  ['the assistant made for its author', { isAiGenerated: true, source: 'CHAT' }, [author, manager]],
])('who deletes a task that %s', (_origin, made, expected) => {
  const detail = mapToTaskDetail({ ...task, ...made });
  const everyone = [author, assignee, reviewer, colleague, manager];
  expect(everyone.filter(person => taskRights(detail, person).canDelete)).toEqual(expected);
});

const marker = viewer('colleague', [PERMISSIONS.TASKS_MARK_NOT_A_TASK]);

test.each<[string, TaskDto, string, TaskViewer, string[]]>([
  ['an open task', task, 'a colleague', colleague, ['notStarted', 'inProgress', 'draftReady']],
  ['an open task', task, 'its assignee', assignee, ['notStarted', 'inProgress', 'draftReady', 'done']],
  ['an open task', task, 'an assignee who may only read', { ...assignee, permissions: [] }, []],
  ['an open task', task, 'who sorts out', marker, ['notStarted', 'inProgress', 'draftReady', 'notATask']],
  [
    'a completed task',
    { ...task, status: 'COMPLETED' },
    'a colleague',
    colleague,
    ['notStarted', 'inProgress', 'draftReady', 'done'],
  ],
  ['a closed task', { ...task, status: 'CLOSED' }, 'a managing partner', manager, []],
  ['what is no task', notATask, 'its author', author, []],
  ['what is no task', notATask, 'who sorts out', marker, ['notATask', 'notStarted']],
])('%s offers %s these statuses', (_task, dto, _person, person, expected) => {
  expect(statusChoices(taskRights(mapToTaskDetail(dto), person))).toEqual(expected);
});
