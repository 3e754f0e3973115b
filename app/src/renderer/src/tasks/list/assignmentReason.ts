import type { TriageTask } from '../taskRecords.ts';

/** Why the task went to its assignee, where it was not a colleague's choice. */
export const assignmentReason = (task: TriageTask): string | undefined => {
  if (task.sourceRef?.assignmentReason) return task.sourceRef.assignmentReason;
  if (!task.isAiGenerated || !task.assignedToUserId) return undefined;
  return `Assigned to ${task.assignee.name || 'assignee'} — auto-assigned by agent based on domain expertise and active workload.`;
};
