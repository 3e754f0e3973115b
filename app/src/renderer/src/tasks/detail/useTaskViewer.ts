import { useMemo } from 'react';
import { useTaskAssigner } from '../../permissions/taskAssigner.ts';
import { usePermissions } from '../../permissions/usePermissions.ts';
import type { TaskViewer } from './taskRights.ts';

/** The signed-in person, for asking what they may do to a task. */
export const useTaskViewer = (): TaskViewer => {
  const assigner = useTaskAssigner();
  const { permissions } = usePermissions();
  return useMemo(() => ({ ...assigner, permissions }), [assigner, permissions]);
};
