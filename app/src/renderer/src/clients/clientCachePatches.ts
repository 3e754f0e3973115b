import type { Client, UpdateClientBody } from '@morvela/contract/clients';

type Assignee = { id: string; name: string };

/** Shows what an update will make of a client, before the backend has answered. */
export const applyClientUpdate = (client: Client, update: UpdateClientBody, assignee?: Assignee) => {
  const { assignedToUserId, name, isActive } = update;
  if (name !== undefined) client.name = name;
  if (isActive !== undefined) client.isActive = isActive;
  if (assignedToUserId === undefined) return;
  client.assignedToUserId = assignedToUserId ?? undefined;
  client.assignedTo = assignedToUserId
    ? (assignee ?? client.assignedTo ?? { id: assignedToUserId, name: 'Assigned' })
    : undefined;
};

/** What the answer lacks keeps its value: lists know less of a client than its own page. */
export const takeOverClient = (client: Client, answered: Client) => void Object.assign(client, answered);
