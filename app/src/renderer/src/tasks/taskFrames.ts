import type { ApiTag } from '../requests/apiTags.ts';

/** Everything cached about the task that a colleague changed, wherever it is shown; or about all, when none is named. */
export const staleTaskTags = ({ taskId }: { taskId?: string }): ApiTag[] =>
  taskId
    ? [taskId, 'LIST', `HISTORY_${taskId}`, `COMMENTS_${taskId}`, `ATTACHMENTS_${taskId}`].map(id => ({
        type: 'Task',
        id,
      }))
    : ['Task'];
