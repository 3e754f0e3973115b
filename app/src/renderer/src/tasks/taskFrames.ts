import { baseApi } from '../requests/baseApi.ts';
import { store } from '../store/store.ts';

/** Everything cached about one task, wherever it is shown. */
const taskTags = (id: string) =>
  [id, 'LIST', `HISTORY_${id}`, `COMMENTS_${id}`, `ATTACHMENTS_${id}`].map(
    tag => ({ type: 'Task', id: tag }) as const,
  );

/** A colleague changed a task, or tasks that are not named. */
export const applyTaskUpdate = (data: unknown) => {
  const { taskId } = (data ?? {}) as { taskId?: unknown };
  const tags = typeof taskId === 'string' && taskId ? taskTags(taskId) : (['Task'] as const);
  store.dispatch(baseApi.util.invalidateTags([...tags]));
};
