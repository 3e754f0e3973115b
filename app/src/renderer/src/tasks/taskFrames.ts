import { baseApi } from '../requests/baseApi.ts';
import type { ApiTag } from '../requests/apiTags.ts';
import { store } from '../store/store.ts';
import { createPendingRun, jitter } from '../realtime/pendingRun.ts';

/** What is counted over all tasks, such as a dashboard's figures. */
export const TASK_FIGURES = { type: 'Task', id: 'FIGURES' } as const;

// Many changes in a moment are one question.
const refreshFigures = createPendingRun(
  () => store.dispatch(baseApi.util.invalidateTags([TASK_FIGURES])),
  () => 1000 + jitter(),
);

/** Everything cached about the task that a colleague changed, wherever it is shown; or about all, when none is named. */
export const staleTaskTags = ({ taskId }: { taskId?: string }): ApiTag[] => {
  if (!taskId) return ['Task'];
  refreshFigures();
  return [taskId, 'LIST', `HISTORY_${taskId}`, `COMMENTS_${taskId}`, `ATTACHMENTS_${taskId}`].map(id => ({
    type: 'Task',
    id,
  }));
};
