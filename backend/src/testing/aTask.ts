import { clients } from '../clients/clientTable.ts';
import { acrossFirms } from '../database/database.ts';
import { insertTasks, type NewTask } from '../tasks/taskChanges.ts';
import { aFirm, type TestFirm } from './aFirm.ts';

export const aClient = (firm: TestFirm, more: Partial<typeof clients.$inferInsert> = {}) =>
  acrossFirms(async tx => {
    const [client] = await tx
      .insert(clients)
      .values({ firmId: firm.id, name: 'Mehta Textiles', ...more })
      .returning();
    if (!client) throw new Error('The client was not created');
    return client;
  });

/** A firm with a client and somebody for each part that people play in a task. */
export const firmAtWork = async () => {
  const firm = await aFirm();
  const [client, managingPartner, reviewer, author, colleague, outsider] = await Promise.all([
    aClient(firm),
    firm.person('MANAGING_PARTNER'),
    firm.person('PARTNER'),
    firm.person('CA_EMPLOYEE'),
    // Sees every task, but has no part in it.
    firm.person('PARTNER'),
    // Sees only tasks of their own.
    firm.person('STAFF'),
  ]);
  const assignee = await firm.person('CA_EMPLOYEE', { reportsToUserId: reviewer.id });
  const people = { managingPartner, reviewer, author, assignee, colleague, outsider };

  /** Tasks as they stand in the database, whatever way they took to get there. */
  const someTasks = (...rows: Partial<NewTask>[]) => {
    const usual = {
      title: 'GSTR-1',
      priority: 'MEDIUM',
      clientId: client.id,
      clientName: client.name,
      createdByUserId: author.id,
      assignedToUserId: assignee.id,
      reportedToUserId: reviewer.id,
    } as const;
    const full = rows.map(row => Object.assign({ ...usual }, row));
    return acrossFirms(tx => insertTasks(tx, firm.id, full));
  };
  const aTask = async (more: Partial<NewTask> = {}) => {
    const [task] = await someTasks(more);
    if (!task) throw new Error('The task was not created');
    return task;
  };
  return { firm, client, people, someTasks, aTask, ...people };
};
