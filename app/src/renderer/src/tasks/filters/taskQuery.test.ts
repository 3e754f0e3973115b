import { expect, test } from 'vitest';
import { serializeParams } from '../../requests/baseApi.ts';
import type { TaskListFilters } from '../../widgets/tableFiltersSlice.ts';
import { isSourceGroupActive, NO_TASK_FILTERS, SOURCE_GROUPS, toggleSourceGroup } from './taskFilters.ts';
import { taskQuery, type TaskQueryInput } from './taskQuery.ts';

const asked = (filters: Partial<TaskListFilters>, input: Partial<TaskQueryInput> = {}) =>
  serializeParams(
    taskQuery({
      search: '',
      view: 'list',
      tab: 'all',
      page: 3,
      pageSize: 20,
      userId: 'me',
      ...input,
      filters: { ...NO_TASK_FILTERS, ...filters },
    }),
  );

test.each<[string, string, string]>([
  ['every open task, the most urgent first', asked({}), 'page=3&limit=20&excludeClosed=true&sortBy=urgency'],
  [
    'one’s own work, whoever was chosen',
    asked({ assignedToUserId: ['asha'] }, { tab: 'my-work' }),
    'assignedToUserId=me&page=3&limit=20&excludeClosed=true&sortBy=urgency',
  ],
  [
    'the closed ones, latest first',
    asked({}, { tab: 'closed' }),
    'page=3&limit=20&status=CLOSED&status=NOT_A_TASK&sortBy=closedAt&sortOrder=desc',
  ],
  [
    'chosen statuses, closed or not',
    asked({ statusFilter: ['REVIEW', 'CLOSED'] }),
    'page=3&limit=20&status=REVIEW&status=CLOSED&sortBy=urgency',
  ],
  [
    'everything that can be chosen',
    asked(
      {
        priority: ['HIGH'],
        clientId: ['c1', 'c2'],
        category: ['GST'],
        sourceFilter: ['CHAT'],
        overdue: true,
      },
      { search: 'GSTR 3B' },
    ),
    'priority=HIGH&clientId=c1&clientId=c2&overdue=true&category=GST&source=CHAT&page=3&limit=20&search=GSTR%203B&excludeClosed=true&sortBy=urgency',
  ],
  [
    'a sorted column',
    asked({ sortColumnKey: 'due', sortOrder: 'descend' }),
    'page=3&limit=20&excludeClosed=true&sortBy=dueDate&sortOrder=desc',
  ],
  [
    'groups, which stay together whatever is sorted',
    asked({ groupBy: 'client', sortColumnKey: 'due', sortOrder: 'descend' }),
    'page=3&limit=20&excludeClosed=true&sortBy=clientName&sortOrder=asc',
  ],
  [
    'a board, which begins at its beginning and knows no groups',
    asked({ groupBy: 'client', sortColumnKey: 'task', sortOrder: 'ascend' }, { view: 'kanban' }),
    'page=1&limit=20&sortBy=title&sortOrder=asc',
  ],
  [
    'no more than a title can hold, though it ends within an emoji',
    asked({}, { search: `${'a'.repeat(499)}🙂` }),
    `page=3&limit=20&search=${'a'.repeat(499)}%EF%BF%BD&excludeClosed=true&sortBy=urgency`,
  ],
])('asks for %s', (_what, sent, expected) => {
  expect(sent).toBe(expected);
});

test('a group of sources is chosen and left as one', () => {
  const system = SOURCE_GROUPS.find(({ key }) => key === 'system')!;
  expect(toggleSourceGroup(system, ['WEBHOOK', 'EMAIL'])).toEqual(['WEBHOOK', 'EMAIL', 'SYSTEM']);
  expect(toggleSourceGroup(system, ['SYSTEM', 'EMAIL', 'WEBHOOK'])).toEqual(['EMAIL']);
  expect(isSourceGroupActive(system, ['SYSTEM'])).toBe(false);
});
