import type { AskAhead } from '../loading/screen.tsx';
import { DEFAULT_PAGE_SIZE } from '../formatters/pageSizes.ts';
import { mayAny, OPENS_TASKS } from '../permissions/usePermissions.ts';
import { firstTab, NO_TASK_FILTERS, SEES_ALL_TASKS } from './filters/taskFilters.ts';
import { taskQuery } from './filters/taskQuery.ts';
import { tasksApi } from './tasksApi.ts';
import { REVIEWS } from './triage/useShownTasks.ts';

const START = {
  filters: NO_TASK_FILTERS,
  search: '',
  view: 'list',
  page: 1,
  pageSize: DEFAULT_PAGE_SIZE,
} as const;

/** Asks for what the task screen shows when nobody has filtered anything yet. */
export const askForFirstTasks: AskAhead = user => async dispatch => {
  if (!mayAny(user, OPENS_TASKS)) return;
  const tab = firstTab(mayAny(user, SEES_ALL_TASKS));
  const list = taskQuery({ ...START, tab, userId: user.id });
  const ask = tasksApi.endpoints.getTasks.initiate;
  await Promise.all(
    [list, ...(tab === 'my-work' ? [REVIEWS] : [])].map(query => dispatch(ask(query, { subscribe: false }))),
  );
};
