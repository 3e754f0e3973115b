import { deletesTask } from '@morvela/contract/taskRights';
import { and, eq } from 'drizzle-orm';
import { inFirm } from '../database/database.ts';
import type { Member } from '../http/member.ts';
import { forbidden } from '../http/refusals.ts';
import { announceTask } from './taskChanges.ts';
import { lockTask } from './taskRecords.ts';
import { tasks } from './taskTable.ts';

export const deleteTask = (member: Member, taskId: string) =>
  inFirm(member, async tx => {
    const task = await lockTask(tx, member, taskId);
    if (!deletesTask(member, task))
      throw forbidden(
        task.isAiGenerated
          ? 'Only a Managing Partner can delete a task that was created automatically.'
          : 'Only the person who created this task can delete it.',
      );
    await tx.delete(tasks).where(and(eq(tasks.firmId, member.firmId), eq(tasks.id, taskId)));
    announceTask(tx, task);
    return { id: taskId };
  });
