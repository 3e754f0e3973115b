import type { TaskClientSuggestion } from '@morvela/contract/tasks';
import { and, eq, inArray } from 'drizzle-orm';
import { visibleClients } from '../clients/clientAccess.ts';
import { clients } from '../clients/clientTable.ts';
import { inFirm } from '../database/database.ts';
import type { Member } from '../http/member.ts';
import { badRequest, conflict } from '../http/refusals.ts';
import { findActiveClient } from './createTask.ts';
import { changeTask, refuseIfLocked, workOnTask } from './taskChanges.ts';
import { repriceTask } from './taskPricing.ts';
import { findTask } from './taskRecords.ts';

export const listClientSuggestions = (member: Member, taskId: string): Promise<TaskClientSuggestion[]> =>
  inFirm(member, async tx => {
    const { sourceRef } = await findTask(tx, member, taskId);
    const candidates = sourceRef?.clientCandidates ?? [];
    if (candidates.length === 0) return [];
    const ids = candidates.map(({ clientId }) => clientId);
    const known = await tx
      .select({ id: clients.id, name: clients.name })
      .from(clients)
      .where(
        and(
          eq(clients.firmId, member.firmId),
          inArray(clients.id, ids),
          eq(clients.isActive, true),
          visibleClients(member),
        ),
      );
    const names = new Map(known.map(({ id, name }) => [id, name]));
    return candidates.flatMap(({ clientId, reason }) => {
      const name = names.get(clientId);
      return name === undefined ? [] : [{ clientId, name, reason }];
    });
  });

/** Only a client that was suggested for this task. */
export const linkSuggestedClient = (member: Member, taskId: string, clientId: string) =>
  workOnTask(member, taskId, async (tx, task) => {
    refuseIfLocked(task);
    const candidates = task.sourceRef?.clientCandidates ?? [];
    if (!candidates.some(candidate => candidate.clientId === clientId))
      throw badRequest('This client was not suggested for this task.');
    if (task.clientId && task.clientId !== clientId) throw conflict('This task already has a client.');
    if (!task.clientId) {
      const [{ name }, price] = await Promise.all([
        findActiveClient(tx, member, clientId),
        repriceTask(tx, task, { clientId }),
      ]);
      const newState = { updatedFields: ['clientId'] };
      await changeTask(
        tx,
        member,
        task,
        { clientId, clientName: name, ...price },
        { action: 'UPDATED', newState },
      );
    }
  });
