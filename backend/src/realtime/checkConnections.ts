import { afterCommit, querySystem, type Tx } from '../database/database.ts';
import { findMemberAgain } from '../http/member.ts';
import { Refusal } from '../http/refusals.ts';
import { everywhere } from '../shared/sharedState.ts';
import { allConnections, type Connection } from './connections.ts';
import { PRESENCE_EVERY_MS, reportEverybody } from './presence.ts';

/** For changes that nobody announces. */
const ACCESS_CHECK_MS = 3000;
const PING_MS = 30_000;

/** Ends connections whose person may no longer have them, and those with nobody at the other end. */
export const checkConnections = () => {
  const accessTimer = setInterval(() => void checkAccess(), ACCESS_CHECK_MS);
  const pingTimer = setInterval(pingEverybody, PING_MS);
  const presenceTimer = setInterval(reportEverybody, PRESENCE_EVERY_MS);
  return () => {
    clearInterval(presenceTimer);
    clearInterval(accessTimer);
    clearInterval(pingTimer);
  };
};

let [isChecking, isAskedAgain] = [false, false];

const checkAccess = async () => {
  isAskedAgain = true;
  if (isChecking) return;
  isChecking = true;
  while (isAskedAgain) {
    isAskedAgain = false;
    // A database that is slow, or away, says nothing about anybody's access.
    await checkChangedFirms().catch(() => undefined);
  }
  isChecking = false;
};

const checkEverywhere = everywhere('check-access', () => void checkAccess());

/**
 * Call it in every transaction that changes what people may do: their rights, role, status, membership, account or
 * firm. Once it is safe, the sockets close that are no longer allowed. Requests and signed addresses need no call.
 */
export const accessChanged = (tx: Tx) => afterCommit(tx, () => checkEverywhere(null));

/** Any change of a firm, its people or their roles changes the sum: people are looked at one by one only then. */
const FIRM_STATES_QUERY = `
  select m.firm_id as "firmId", sum(hash_record_extended(row (m, u, r, f), 0))::text as state
  from members m
  join users u on u.id = m.user_id
  join roles r on r.id = m.role_id
  join firms f on f.id = m.firm_id
  where m.firm_id = any ($1)
  group by m.firm_id`;

const checkChangedFirms = async () => {
  const firmIds = new Set(allConnections().map(({ member }) => member.firmId));
  if (firmIds.size === 0) return;
  const { rows } = await querySystem<{ firmId: string; state: string }>('firm-states', FIRM_STATES_QUERY, [
    [...firmIds],
  ]);
  const stateOf = new Map(rows.map(({ firmId, state }) => [firmId, state]));
  await Promise.all(
    allConnections().map(async connection => {
      const state = stateOf.get(connection.member.firmId);
      if (state && connection.checkedState === state) return;
      await checkAccessOf(connection);
      connection.checkedState = state;
    }),
  );
};

const checkAccessOf = async (connection: Connection) => {
  const { permissions, roleId } = connection.member;
  try {
    connection.member = await findMemberAgain(connection.member);
    // The screens connect again by themselves, and then ask anew for what the person may see.
    if (roleId !== connection.member.roleId || !isSameList(permissions, connection.member.permissions))
      connection.socket.terminate();
  } catch (error) {
    if (!(error instanceof Refusal)) throw error;
    connection.socket.terminate();
  }
};

const isSameList = (before: readonly string[], now: readonly string[]) =>
  before.length === now.length && before.every((entry, index) => entry === now[index]);

const pingEverybody = () => {
  for (const connection of allConnections()) {
    if (connection.hasAnswered) connection.socket.ping();
    else connection.socket.terminate();
    connection.hasAnswered = false;
  }
};
