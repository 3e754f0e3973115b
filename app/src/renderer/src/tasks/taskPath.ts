import { path } from '../requests/baseApi.ts';
import { NAV_PATHS } from '../navigation/navPaths.ts';

/** The page of one task. */
export const taskPath = (taskId: string) => `${NAV_PATHS.taskTriage}${path`/${taskId}`}`;
