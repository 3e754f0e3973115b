import { PERMISSIONS } from '@morvela/contract/permissions';
import { useState } from 'react';
import { useRoleCapabilities } from '../../permissions/roleCapabilities.ts';
import { usePermissions } from '../../permissions/usePermissions.ts';
import type { TaskBrief, TaskBriefRequest } from './taskBriefInput.ts';

/** Turns a task, and what the firm knows around it, into one question for the assistant. */
export const useTaskBriefComposer = () => {
  const { canViewClientCredentials } = useRoleCapabilities();
  const mayViewClients = usePermissions().has(PERMISSIONS.CLIENTS_VIEW);
  const [isComposing, setIsComposing] = useState(false);

  const composeBrief = async (request: TaskBriefRequest): Promise<TaskBrief> => {
    setIsComposing(true);
    try {
      const { composeTaskBrief } = await import('./composeTaskBrief.ts');
      return await composeTaskBrief(request, canViewClientCredentials, mayViewClients);
    } finally {
      setIsComposing(false);
    }
  };

  return { composeBrief, isComposing };
};
