import type { IncomingMessage } from 'node:http';
import type { Duplex } from 'node:stream';
import { gunzipSync } from 'node:zlib';
import {
  DisconnectReason,
  JoinRequest,
  type ParticipantInfo,
  WrappedJoinRequest,
  WrappedJoinRequest_Compression,
} from '@livekit/protocol';
import type { ClaimGrants } from 'livekit-server-sdk';
import { type WebSocket, WebSocketServer } from 'ws';
import {
  type Listener,
  newId,
  Participant,
  type Room,
  tellOfOtherWindow,
  tellToJoinAnew,
} from './Participant.ts';

const SPEAKERS_EVERY_MS = 400;
const LONGEST_MESSAGE = 1 << 17;

/** The others are the owner's own doing, or lead to another window of the same person. */
const LOSSES = new Set([
  DisconnectReason.CLIENT_INITIATED,
  DisconnectReason.SIGNAL_CLOSE,
  DisconnectReason.PARTICIPANT_REMOVED,
  DisconnectReason.USER_REJECTED,
]);

/** Whoever a call belongs to. */
type Owner = {
  /** Without their own doing: the line was lost, or the window closed. */
  onLost: (roomName: string, userId: string) => void;
  /** Who else listens to a microphone, such as a recording. */
  listenerFor: (roomName: string, person: ParticipantInfo) => Listener | undefined;
  mayStay: (roomName: string, person: ParticipantInfo) => Promise<boolean>;
};

/** With the time of the latest token that each person has come in with. */
type OwnRoom = Room & { latestTokens: Map<string, number> };

const rooms = new Map<string, OwnRoom>();
const sockets = new WebSocketServer({ noServer: true, clientTracking: false, maxPayload: LONGEST_MESSAGE });

let speakersTimer: NodeJS.Timeout | undefined;

/** Takes a window into its room. Whoever calls has looked at the token. */
export const enterOwnRoom = (
  request: IncomingMessage,
  stream: Duplex,
  head: Buffer,
  { grants, roomName, owner }: { grants: ClaimGrants; roomName: string; owner: Owner },
) => {
  const { searchParams } = new URL(request.url ?? '', 'http://backend');
  const wish = readJoinRequest(searchParams.get('join_request') ?? '');
  sockets.handleUpgrade(request, stream, head, window => {
    // Unheard, a broken frame would end the process, also from a window that is just being sent away.
    window.on('error', () => window.terminate());
    enter(window, grants, roomName, wish, owner);
  });
};

const enter = (window: WebSocket, grants: ClaimGrants, roomName: string, wish: JoinRequest, owner: Owner) => {
  const room = rooms.get(roomName) ?? openRoom(roomName, owner);
  const { sub: userId = '', nbf: givenAt = 0 } = grants;
  if (givenAt < (room.latestTokens.get(userId) ?? 0)) {
    // A machine that wakes up would open its microphone, though its owner went on with the call elsewhere.
    tellOfOtherWindow(window, room, wish.reconnect);
    owner.onLost(roomName, userId);
    return;
  }
  room.latestTokens.set(userId, givenAt);
  const before = room.people.get(userId);
  if (wish.reconnect) {
    if (before?.info.sid === wish.participantSid) before.resume(window);
    else tellToJoinAnew(window);
    return;
  }
  before?.leave(DisconnectReason.DUPLICATE_IDENTITY);
  rooms.set(roomName, room);
  new Participant(room, grants).join(window, wish.publisherOffer);
  speakersTimer ??= setInterval(tellSpeakers, SPEAKERS_EVERY_MS).unref();
};

/** It is in the list for as long as somebody is in it. */
const openRoom = (name: string, owner: Owner): OwnRoom => ({
  name,
  sid: newId('RM_'),
  people: new Map(),
  latestTokens: new Map(),
  listenerFor: person => owner.listenerFor(name, person.info),
  mayStay: person => owner.mayStay(name, person.info),
  onLeft: (person, reason) => {
    if (rooms.get(name)?.people.size === 0) rooms.delete(name);
    if (rooms.size === 0) {
      clearInterval(speakersTimer);
      speakersTimer = undefined;
    }
    if (LOSSES.has(reason)) owner.onLost(name, person.info.identity);
  },
});

const tellSpeakers = () => {
  for (const { people } of rooms.values()) {
    const speakers = [...people.values()].flatMap(person => person.speaking() ?? []);
    if (speakers.length > 0) for (const person of people.values()) person.tellSpeakers(speakers);
  }
};

const peopleIn = (roomName: string) => [...(rooms.get(roomName)?.people.values() ?? [])];

/** Asked as a LiveKit server is. */
export const ownRooms = {
  listParticipants: async (roomName: string) => peopleIn(roomName).map(({ info }) => info),
  removeParticipant: async (roomName: string, userId: string) =>
    rooms.get(roomName)?.people.get(userId)?.leave(DisconnectReason.PARTICIPANT_REMOVED),
  deleteRoom: async (roomName: string) => {
    for (const person of peopleIn(roomName)) person.leave(DisconnectReason.ROOM_DELETED);
  },
};

/** This process ends, and the calls do not: the windows come back to the next one. */
export const abandonOwnRooms = () => {
  clearInterval(speakersTimer);
  speakersTimer = undefined;
  for (const { people } of rooms.values()) for (const person of people.values()) person.abandon();
  rooms.clear();
};

const readJoinRequest = (text: string) => {
  const { joinRequest, compression } = WrappedJoinRequest.fromBinary(Buffer.from(text, 'base64url'));
  const isZipped = compression === WrappedJoinRequest_Compression.GZIP;
  return JoinRequest.fromBinary(
    isZipped ? gunzipSync(joinRequest, { maxOutputLength: LONGEST_MESSAGE }) : joinRequest,
  );
};
