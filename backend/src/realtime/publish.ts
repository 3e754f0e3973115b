import type { PongFrame, RealtimeFrame } from '@morvela/contract/realtime';
import type { Member } from '../http/member.ts';
import { type Connection, connectedPeople, connectionsOf } from './connections.ts';

/** A reader that is this far behind has stopped reading; it reconnects and asks for everything anew. */
const MAX_UNREAD_BYTES = 1024 * 1024;

/** Ids, or a question about each person who is connected just now. */
type Audience = Iterable<string> | ((member: Member) => boolean);

/**
 * Sends a frame to every window of these people of a firm. Call it once the change is safe:
 * `afterCommit(tx, () => publish(firmId, userIds, { type: 'task-updated', data: { taskId } }))`.
 */
export const publish = (firmId: string, audience: Audience, frame: RealtimeFrame) => {
  const text = toText(frame);
  for (const connections of findAudience(firmId, audience))
    for (const connection of connections) send(connection, text);
};

/** For what concerns a single window, such as the answer to its own question. */
export const publishTo = (connection: Connection, frame: RealtimeFrame | PongFrame) =>
  send(connection, toText(frame));

const toText = (frame: RealtimeFrame | PongFrame) => Buffer.from(JSON.stringify(frame));

const send = ({ socket }: Connection, text: Buffer) => {
  if (socket.bufferedAmount > MAX_UNREAD_BYTES) socket.terminate();
  else socket.send(text, { binary: false });
};

function* findAudience(firmId: string, audience: Audience): Iterable<Iterable<Connection>> {
  if (typeof audience !== 'function') {
    for (const userId of new Set(audience)) yield connectionsOf(firmId, userId);
    return;
  }
  for (const connections of connectedPeople(firmId)) {
    const [first] = connections;
    if (first && audience(first.member)) yield connections;
  }
}
