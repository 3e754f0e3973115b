import { path } from '../app/baseApi.ts';
import { NAV_PATHS } from '../app/navPaths.ts';

/** The page of one task. */
export const taskPath = (taskId: string) => `${NAV_PATHS.taskTriage}${path`/${taskId}`}`;
