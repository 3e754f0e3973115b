import { setTimeout as sleep } from 'node:timers/promises';
import type { AccessToken, ClaimGrants, RoomServiceClient } from 'livekit-server-sdk';
import type { Member } from '../http/member.ts';
import { ownAddress } from '../http/origins.ts';
import { keyFor } from '../secrets/installSecret.ts';
import { settings } from '../settings.ts';

/** Longer than any call: a window whose line broke comes back with it, if its person still may. */
const TOKEN_LIFE = '24h';
/** A LiveKit server asks nobody, and renews the tokens of those who are in a call. */
const RENEWED_TOKEN_LIFE = '10m';

/** Below the address of the backend. */
export const CALLS_PATH = '/api/huddles';

/** The code for calls takes half a second to load, and comes with the first one. */
const loadTokens = () => import('livekit-server-sdk');

/** What can be asked of rooms, whoever carries the calls. */
type Rooms = Pick<RoomServiceClient, 'listParticipants' | 'removeParticipant' | 'deleteRoom'>;

const openRooms = async (): Promise<Rooms> => {
  if (!settings.liveKit) return (await import('./rooms/ownRooms.ts')).ownRooms;
  const { url, key, secret } = settings.liveKit;
  return new (await loadTokens()).RoomServiceClient(url, key, secret);
};

/** Only what goes through the backend itself can be recorded. */
export const canRecord = () => settings.liveKit === null;

const access = () =>
  settings.liveKit ?? {
    url: ownAddress() + CALLS_PATH,
    key: 'morvela',
    secret: keyFor('calls').toString('base64'),
  };

/** A call, as its room's name tells of it. */
export type CallId = { firmId: string; huddleId: string };

export const roomOf = ({ firmId, huddleId }: CallId) => `${firmId}.${huddleId}`;

export const callOf = (roomName: string): CallId => {
  const [firmId = '', huddleId = ''] = roomName.split('.');
  return { firmId, huddleId };
};

type Guest = Pick<Member, 'userId' | 'name' | 'signedInAt'> & { isRecorded: boolean };

/** What lets this person into the room of this call, and into no other. */
export const admitTo = async (call: CallId, { userId, name, signedInAt, isRecorded }: Guest) => {
  const { url, key, secret } = access();
  const { AccessToken: Token } = await loadTokens();
  const token: AccessToken = new Token(key, secret, {
    identity: userId,
    name,
    ttl: settings.liveKit ? RENEWED_TOKEN_LIFE : TOKEN_LIFE,
    // The token counts for no longer than the session in which it was given.
    attributes: { signedInAt: signedInAt.toISOString(), ...(isRecorded && { isRecorded: 'yes' }) },
  });
  token.addGrant({ roomJoin: true, room: roomOf(call) });
  return { url, token: await token.toJwt() };
};

export const verifyCallToken = async (token: string): Promise<ClaimGrants> => {
  const { key, secret } = access();
  return new (await loadTokens()).TokenVerifier(key, secret).verify(token);
};

export const peopleInRoom = async (call: CallId) =>
  (await openRooms()).listParticipants(roomOf(call)).catch(toNobody);

/** A LiveKit server forgets a room when the last person has left it. */
const toNobody = (error: { status?: number }) => {
  if (error.status !== 404) throw error;
  return [];
};

/** Not waited for: the call is over, whatever the room says. */
const inBackground = (work: Promise<unknown>) => {
  work.catch((error: { status?: number }) => {
    if (error.status !== 404) console.error('The room of a call was not told of a change:', error);
  });
};

/** The windows leave by themselves once they hear that the call is over, and can then say why. */
const LEAVES_WITHIN_MS = 1000;

/** Answers when nobody speaks in it any more. */
export const emptyRoom = async (call: CallId) => {
  await sleep(LEAVES_WITHIN_MS, undefined, { ref: false });
  await (await openRooms()).deleteRoom(roomOf(call));
};

export const closeRoom = (call: CallId) => inBackground(emptyRoom(call));

export const removeFromRoom = (call: CallId, userId: string) => {
  // Left open, it includes the minute to come: who leaves by mistake could not join again at once.
  const revokeTokenTs = BigInt(Math.floor(Date.now() / 1000));
  inBackground(openRooms().then(rooms => rooms.removeParticipant(roomOf(call), userId, { revokeTokenTs })));
};
