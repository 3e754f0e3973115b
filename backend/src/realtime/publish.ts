import type { PongFrame, RealtimeFrame } from '@morvela/contract/realtime';
import type { Member } from '../http/member.ts';
import { everywhere } from '../shared/sharedState.ts';
import { type Connection, connectedFirms, connectedPeople, connectionsOf } from './connections.ts';

/** A reader that is this far behind has stopped reading; it reconnects and asks for everything anew. */
const MAX_UNREAD_BYTES = 1024 * 1024;

/** Ids, or a rule of `audience` with its facts. */
type Audience = Iterable<string> | { rule: string; facts: unknown };

const rules = new Map<string, (member: Member, facts: never) => boolean>();

/**
 * People who are chosen by a rule, each time anew among those who are connected just now. They may be so to any process:
 * all know the rule by its name, and its facts travel.
 */
export const audience = <Facts>(rule: string, isIn: (member: Member, facts: Facts) => boolean) => {
  rules.set(rule, isIn);
  return (facts: Facts): Audience => ({ rule, facts });
};

export const everybody = audience('everybody', () => true)(null);

/**
 * Sends a frame to every window of these people of a firm. Call it once the change is safe:
 * `afterCommit(tx, () => publish(firmId, userIds, { type: 'task-updated', data: { taskId } }))`.
 */
export const publish = (firmId: string, audience: Audience, frame: RealtimeFrame) =>
  deliver({ firmId, audience: 'rule' in audience ? audience : [...new Set(audience)], frame });

type Delivery = {
  firmId: string;
  audience: string[] | { rule: string; facts: unknown };
  frame: RealtimeFrame;
};

const deliver = everywhere('publish', ({ firmId, audience, frame }: Delivery) => {
  const text = toText(frame);
  for (const connections of findAudience(firmId, audience))
    for (const connection of connections) send(connection, text);
});

/** For what a person has for themselves, whatever firm their windows show. */
export const publishInEveryFirm = (userId: string, frame: RealtimeFrame) =>
  deliverInEveryFirm({ userId, frame });

const deliverInEveryFirm = everywhere(
  'publish-in-every-firm',
  ({ userId, frame }: { userId: string; frame: RealtimeFrame }) => {
    const text = toText(frame);
    for (const firmId of connectedFirms())
      for (const connection of connectionsOf(firmId, userId)) send(connection, text);
  },
);

/** For what concerns a single window, such as the answer to its own question. */
export const publishTo = (connection: Connection, frame: RealtimeFrame | PongFrame) =>
  send(connection, toText(frame));

const toText = (frame: RealtimeFrame | PongFrame) => Buffer.from(JSON.stringify(frame));

const send = ({ socket }: Connection, text: Buffer) => {
  if (socket.bufferedAmount > MAX_UNREAD_BYTES) socket.terminate();
  else socket.send(text, { binary: false });
};

function* findAudience(firmId: string, audience: Delivery['audience']): Iterable<Iterable<Connection>> {
  if (Array.isArray(audience)) {
    for (const userId of audience) yield connectionsOf(firmId, userId);
    return;
  }
  const isIn = rules.get(audience.rule);
  for (const [, connections] of connectedPeople(firmId)) {
    const [first] = connections;
    if (first && isIn?.(first.member, audience.facts as never)) yield connections;
  }
}
