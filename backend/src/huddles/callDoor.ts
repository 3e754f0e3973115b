import type { IncomingMessage } from 'node:http';
import { setTimeout as sleep } from 'node:timers/promises';
import type { Duplex } from 'node:stream';
import type { ParticipantInfo } from '@livekit/protocol';
import { causeOf } from '../database/causeOf.ts';
import { can, findMemberAgain } from '../http/member.ts';
import { forbidden, Refusal } from '../http/refusals.ts';
import { CALLS_PATH, callOf, peopleInRoom, verifyCallToken } from './callRooms.ts';
import { leaveHuddle } from './huddles.ts';
import { listenerFor } from './recordings.ts';
import { mayEnterRoom } from './startHuddle.ts';

/** Where windows connect to a call, if the backend carries it itself. */
export const CALL_SOCKET_PATH = `${CALLS_PATH}/rtc/v1`;

/** The code that carries sound comes with the first call. */
const loadOwnRooms = () => import('./rooms/ownRooms.ts');
let ownRooms: ReturnType<typeof loadOwnRooms> | undefined;

/** A window that makes its connection anew leaves for a moment. */
const COMES_BACK_MS = 3000;

type Guest = Pick<ParticipantInfo, 'identity' | 'attributes'>;

const sessionOf = (roomName: string, { identity, attributes }: Guest) => ({
  firmId: callOf(roomName).firmId,
  userId: identity,
  signedInAt: new Date(attributes.signedInAt ?? 0),
});

/** Whom this token lets into which room, just now. */
export const checkCallToken = async (token: string) => {
  const grants = await verifyCallToken(token).catch(() => null);
  const roomName = grants?.video?.roomJoin ? grants.video.room : undefined;
  if (!grants?.sub || !roomName) throw forbidden('This is no valid token for a huddle.');
  const session = sessionOf(roomName, { identity: grants.sub, attributes: grants.attributes ?? {} });
  if (!(await mayEnterRoom(session, callOf(roomName).huddleId))) throw forbidden('This huddle has ended.');
  return { grants, roomName };
};

/** Takes a window into its call. A refusal is for the gateway to say. */
export const enterCall = async (request: IncomingMessage, stream: Duplex, head: Buffer) => {
  const { searchParams } = new URL(request.url ?? '', 'http://backend');
  const admitted = await checkCallToken(searchParams.get('access_token') ?? '');
  ownRooms ??= loadOwnRooms();
  const { enterOwnRoom } = await ownRooms;
  const owner = { onLost, listenerFor: listenerOf, mayStay };
  enterOwnRoom(request, stream, head, { ...admitted, owner });
};

/** A database that is away says nothing about anybody's access. */
export const mayStay = (roomName: string, guest: Guest) =>
  findMemberAgain(sessionOf(roomName, guest)).then(
    member => can(member, 'inbox:huddle:use'),
    (error: unknown) => !(error instanceof Refusal),
  );

/** Only who has agreed is recorded. */
const listenerOf = (roomName: string, { identity, attributes }: Guest) =>
  attributes.isRecorded === 'yes' ? listenerFor(callOf(roomName), identity) : undefined;

const onLost = (roomName: string, userId: string) => {
  leaveUnlessBack(roomName, userId).catch((error: unknown) =>
    console.error('A lost caller stays in the call until somebody looks:', causeOf(error)),
  );
};

const leaveUnlessBack = async (roomName: string, userId: string) => {
  await sleep(COMES_BACK_MS, undefined, { ref: false });
  const call = callOf(roomName);
  if ((await peopleInRoom(call)).some(({ identity }) => identity === userId)) return;
  await leaveHuddle({ firmId: call.firmId, userId }, call.huddleId);
};

/** This process stops; the calls go on with the next one. */
export const closeCallDoor = async () => (await ownRooms)?.abandonOwnRooms();
