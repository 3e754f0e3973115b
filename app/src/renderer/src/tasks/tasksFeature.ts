import { PERMISSIONS } from '@morvela/contract/permissions';
import { SquareCheckBig } from 'lucide-react';
import type { Feature } from '../Feature.ts';
import { NAV_PATHS } from '../navigation/navPaths.ts';
import { OPENS_TASKS as opensTo } from '../permissions/usePermissions.ts';
import { staleTaskTags } from './taskFrames.ts';

export const tasksFeature = {
  screens: [
    {
      path: NAV_PATHS.taskTriage,
      opensTo,
      view: () => import('./TaskTriagePage.tsx').then(file => file.TaskTriagePage),
      sidebar: {
        section: 'main',
        label: 'taskTriage',
        icon: SquareCheckBig,
        shownTo: [PERMISSIONS.TASKS_VIEW_ASSIGNED],
      },
    },
    {
      path: `${NAV_PATHS.taskTriage}/:id`,
      opensTo,
      view: () => import('./detail/TaskDetailPage.tsx').then(file => file.TaskDetailPage),
    },
  ],
  frames: { 'task-updated': staleTaskTags },
} satisfies Feature;
