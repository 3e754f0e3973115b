import { randomBytes } from 'node:crypto';
import {
  type AddTrackRequest,
  ConnectionQuality,
  DisconnectReason,
  LeaveRequest_Action,
  ParticipantInfo,
  ParticipantInfo_State,
  ServerInfo,
  type SessionDescription,
  SignalRequest,
  SignalResponse,
  TrackInfo,
  TrackType,
} from '@livekit/protocol';
import type { ClaimGrants } from 'livekit-server-sdk';
import type { MediaStreamTrack } from 'werift';
import type { WebSocket } from 'ws';
import { Line, type Voice } from './Line.ts';

/** Seconds between two signs of life of a window, when one is missed, and how long its silence is forgiven. */
const PING_SECONDS = 5;
const MISSED_SECONDS = 8;
const PATIENCE_SECONDS = 15;
/** Decibels below the loudest possible sound: what is louder than this is speech. */
const SPEECH_LEVEL = 40;
const SILENCE_LEVEL = 127;
const LOUDNESS = 'urn:ietf:params:rtp-hdrext:ssrc-audio-level';

/** Far more than a window has to say between two signs of life. Whoever goes on would keep everybody else waiting. */
const MOST_MESSAGES = 300;
/** A window announces one microphone, and sends its sound at once. */
const MOST_ANNOUNCED = 10;

const serverInfo = new ServerInfo({ version: '1.9.0', protocol: 16 });

type Ping = Extract<SignalRequest['message'], { case: 'pingReq' }>['value'];
type Message = NonNullable<ConstructorParameters<typeof SignalResponse>[0]>['message'];
const JOIN_ANEW: Message = { case: 'leave', value: { action: LeaveRequest_Action.RECONNECT } };

export const newId = (prefix: string) => prefix + randomBytes(9).toString('base64url');

const encode = (message: Message) => new SignalResponse({ message }).toBinary();

/** For a window that goes on with a connection that nobody knows any more. */
export const tellToJoinAnew = (window: WebSocket) => {
  window.send(encode(JOIN_ANEW));
  window.close();
};

/** For one whose person has joined at another since. It listens only once it was greeted. */
export const tellOfOtherWindow = (window: WebSocket, { sid, name }: Room, isReconnecting: boolean) => {
  const greeting: Message = isReconnecting
    ? { case: 'reconnect', value: { serverInfo } }
    : { case: 'join', value: { room: { sid, name }, participant: { sid: newId('PA_') }, serverInfo } };
  window.send(encode(greeting));
  const reason = DisconnectReason.DUPLICATE_IDENTITY;
  window.send(encode({ case: 'leave', value: { reason, action: LeaveRequest_Action.DISCONNECT } }));
  window.close();
};

/** What is said into a microphone, packet by packet. */
export type Listener = (packet: { payload: Buffer; header: { sequenceNumber: number } }) => void;

/** How many packets came of those that were sent, since somebody last asked. */
const countPackets = () => {
  let [latest, sent, came] = [-1, 0, 0];
  return {
    note: (sequenceNumber: number) => {
      // They are counted round and round; what is far behind came late.
      const steps = latest < 0 ? 1 : (sequenceNumber - latest + 0x1_0000) % 0x1_0000;
      came += 1;
      if (steps > 0x8000) return;
      latest = sequenceNumber;
      sent += steps;
    },
    lossSince: () => {
      const loss = sent > 0 ? Math.max(0, 1 - came / sent) : 0;
      [sent, came] = [0, 0];
      return loss;
    },
  };
};

const countMessages = () => {
  let [since, count] = [Date.now(), 0];
  return () => {
    if (Date.now() - since > PING_SECONDS * 1000) [since, count] = [Date.now(), 0];
    count += 1;
    return count > MOST_MESSAGES;
  };
};

/** The worst that each is good enough for: the share of lost packets, and the milliseconds there and back. */
const QUALITIES = [
  { quality: ConnectionQuality.EXCELLENT, loss: 0.02, roundTripMs: 250 },
  { quality: ConnectionQuality.GOOD, loss: 0.08, roundTripMs: 600 },
];

const qualityOf = (loss: number, roundTripMs: number) =>
  QUALITIES.find(limit => loss <= limit.loss && roundTripMs <= limit.roundTripMs)?.quality ??
  ConnectionQuality.POOR;

export type Room = {
  name: string;
  sid: string;
  people: Map<string, Participant>;
  /** Somebody has left, and did not just come in anew. */
  onLeft: (person: Participant, reason: DisconnectReason) => void;
  /** Who else listens to this person, such as a recording. */
  listenerFor: (person: Participant) => Listener | undefined;
  /** Whoever loses their access in the middle of a call has to go. */
  mayStay: (person: Participant) => Promise<boolean>;
};

type Microphone = Voice & { info: TrackInfo };

/** One person in a room, at one window. */
export class Participant {
  readonly info: ParticipantInfo;
  readonly #voices = new Map<MediaStreamTrack, Microphone>();
  /** Microphones whose sound is still to come. `cid` is the name that the window gave each. */
  readonly #announced: { cid: string; info: TrackInfo }[] = [];
  readonly #room: Room;
  readonly #line = new Line();
  #window?: WebSocket;
  #unsent: Message[] = [];
  #lost?: NodeJS.Timeout;
  #negotiation = Promise.resolve();
  /** Whether the window was asked for an offer that is still to come. */
  #isAsked = false;
  /** The loudest moment lately. */
  #level = SILENCE_LEVEL;
  #speaks = false;
  readonly #packets = countPackets();
  #quality?: ConnectionQuality;

  constructor(room: Room, { sub = '', name = '', attributes = {}, video }: ClaimGrants) {
    this.#room = room;
    this.info = new ParticipantInfo({
      sid: newId('PA_'),
      identity: sub,
      name,
      attributes,
      state: ParticipantInfo_State.ACTIVE,
      joinedAt: BigInt(Math.floor(Date.now() / 1000)),
      joinedAtMs: BigInt(Date.now()),
      permission: { canPublish: video?.canPublish ?? true, canSubscribe: video?.canSubscribe ?? true },
    });
  }

  get hasLeft(): boolean {
    return this.info.state === ParticipantInfo_State.DISCONNECTED;
  }

  join(window: WebSocket, offer?: SessionDescription): void {
    this.#room.people.set(this.info.identity, this);
    this.#attach(window, {
      case: 'join',
      value: {
        room: { sid: this.#room.sid, name: this.#room.name },
        participant: this.info,
        otherParticipants: this.#others().map(other => other.info),
        serverInfo,
        pingInterval: PING_SECONDS,
        pingTimeout: PATIENCE_SECONDS,
      },
    });
    this.#tellOthers();
    if (offer) this.#enqueue(offer);
  }

  /** The socket was lost for a moment; the sound may have gone on all the while. */
  resume(window: WebSocket): void {
    this.#attach(window, { case: 'reconnect', value: { serverInfo } });
  }

  leave(reason: DisconnectReason): void {
    if (this.hasLeft) return;
    // A window that was only silent for long may yet hear this, and comes back.
    const isLost = reason === DisconnectReason.SIGNAL_CLOSE;
    this.#send(
      isLost ? JOIN_ANEW : { case: 'leave', value: { reason, action: LeaveRequest_Action.DISCONNECT } },
    );
    this.info.state = ParticipantInfo_State.DISCONNECTED;
    this.info.disconnectReason = reason;
    this.#room.people.delete(this.info.identity);
    this.#tellOthers();
    clearTimeout(this.#lost);
    this.#window?.close();
    void this.#line.close();
    this.#room.onLeft(this, reason);
  }

  /** Ends the connection without a word, as a process that stops does: the window looks for the next one. */
  abandon(): void {
    clearTimeout(this.#lost);
    this.#window?.terminate();
    void this.#line.close();
  }

  tellSpeakers(speakers: NonNullable<ReturnType<Participant['speaking']>>[]): void {
    this.#send({ case: 'speakersChanged', value: { speakers } });
  }

  /** News, if there are any, of whether this person speaks. A pause between two words is none. */
  speaking() {
    const active = this.#level < SPEECH_LEVEL;
    const hasChanged = active !== this.#speaks;
    const level = 10 ** (-this.#level / 20);
    this.#speaks = active;
    this.#level = Math.min(SILENCE_LEVEL, this.#level + 15);
    return hasChanged ? { sid: this.info.sid, level, active } : undefined;
  }

  #others(): Participant[] {
    return [...this.#room.people.values()].filter(other => other !== this);
  }

  #send(message: Message): void {
    if (this.#window?.readyState === 1) this.#window.send(encode(message));
    else this.#unsent.push(message);
  }

  #attach(window: WebSocket, greeting: Message): void {
    this.#window?.terminate();
    this.#window = window;
    for (const message of [greeting, ...this.#unsent.splice(0)]) this.#send(message);
    this.#expectLife();
    window.on('close', () => {
      if (this.#window === window && !this.hasLeft) this.#tellQuality(ConnectionQuality.LOST);
    });
    const isTooMuch = countMessages();
    window.on('message', (data: Buffer) => {
      if (isTooMuch()) {
        window.terminate();
        return;
      }
      try {
        this.#receive(SignalRequest.fromBinary(data).message);
      } catch {
        window.terminate();
      }
    });
  }

  #expectLife(): void {
    clearTimeout(this.#lost);
    if (this.hasLeft) return;
    this.#lost = setTimeout(() => {
      this.#tellQuality(ConnectionQuality.LOST);
      const rest = PATIENCE_SECONDS - MISSED_SECONDS;
      this.#lost = setTimeout(() => this.leave(DisconnectReason.SIGNAL_CLOSE), rest * 1000);
    }, MISSED_SECONDS * 1000);
  }

  #receive(message: SignalRequest['message']): void {
    if (message.case === 'pingReq') this.#answerPing(message.value);
    else if (message.case === 'offer') this.#enqueue(message.value);
    else if (message.case === 'addTrack') this.#announce(message.value);
    else if (message.case === 'mute') this.#mute(message.value.sid, message.value.muted);
    else if (message.case === 'leave') this.leave(DisconnectReason.CLIENT_INITIATED);
  }

  /** The one sign of life that counts: with each, the person's access is looked at again. */
  #answerPing({ timestamp, rtt }: Ping): void {
    this.#expectLife();
    const timestamps = { lastPingTimestamp: timestamp, timestamp: BigInt(Date.now()) };
    this.#send({ case: 'pongResp', value: timestamps });
    this.#tellQuality(qualityOf(this.#packets.lossSince(), Number(rtt)));
    void this.#checkAccess();
  }

  async #checkAccess(): Promise<void> {
    // A window takes "removed" for a call that its person has joined elsewhere.
    if (!(await this.#room.mayStay(this))) this.leave(DisconnectReason.USER_REJECTED);
  }

  #tellQuality(quality: ConnectionQuality): void {
    if (quality === this.#quality) return;
    this.#quality = quality;
    const update = { participantSid: this.info.sid, quality };
    for (const person of this.#room.people.values())
      person.#send({ case: 'connectionQuality', value: { updates: [update] } });
  }

  #announce({ cid, name, type, source, muted, disableDtx, audioFeatures }: AddTrackRequest): void {
    if (type !== TrackType.AUDIO || !this.info.permission?.canPublish) return;
    const track = { name, type, source, muted, disableDtx, audioFeatures, mimeType: 'audio/opus' };
    const info = new TrackInfo({ ...track, sid: newId('TR_') });
    this.#announced.push({ cid, info });
    this.#announced.splice(0, this.#announced.length - MOST_ANNOUNCED);
    this.#send({ case: 'trackPublished', value: { cid, track: info } });
  }

  #mute(sid: string, muted: boolean): void {
    const tracks = [...this.info.tracks, ...this.#announced.map(({ info }) => info)];
    for (const track of tracks) if (track.sid === sid) track.muted = muted;
    this.#tellOthers();
  }

  #enqueue(offer: SessionDescription): void {
    this.#isAsked = false;
    this.#negotiation = this.#negotiation.then(() => this.#answer(offer));
  }

  /** Hears the window's microphones and lets it hear the others. */
  async #answer({ sdp, id }: SessionDescription): Promise<void> {
    if (this.hasLeft) return;
    try {
      const answer = await this.#line.answer(sdp, this.#othersVoices());
      this.#send({ case: 'answer', value: { type: 'answer', sdp: answer, id } });
      this.#updateVoices();
      this.#hearOthers();
    } catch (error) {
      if (this.hasLeft) return;
      console.warn('Somebody has to join their call anew:', error);
      this.#send(JOIN_ANEW);
    }
  }

  #updateVoices(): void {
    const { sounds } = this.#line;
    for (const sound of this.#voices.keys()) if (!sounds.has(sound)) this.#voices.delete(sound);
    for (const [sound, name] of sounds) if (!this.#voices.has(sound)) this.#hear(sound, name);
    this.info.tracks = Array.from(this.#voices.values(), voice => voice.info);
    this.#tellOthers();
    for (const other of this.#others()) other.#hearOthers();
  }

  #hear(sound: MediaStreamTrack, name: string): void {
    // A microphone that is published for the second time arrives under another name than the announced one.
    const index = this.#announced.findIndex(({ cid }) => cid === name);
    const [announced] = this.#announced.splice(Math.max(0, index), 1);
    if (!announced) return;
    const { info } = announced;
    this.#voices.set(sound, { id: `${this.info.sid}|${info.sid}`, info, sound });
    const listener = this.#room.listenerFor(this);
    sound.onReceiveRtp.subscribe((packet, extensions) => {
      const loudness = extensions?.[LOUDNESS] as { level: number } | undefined;
      if (loudness) this.#level = Math.min(this.#level, loudness.level);
      this.#packets.note(packet.header.sequenceNumber);
      if (!this.hasLeft) listener?.(packet);
    });
  }

  /** Asks the window for a new offer if it does not hear everybody yet. */
  #hearOthers(): void {
    const numAudios = this.#line.missing(this.#othersVoices());
    if (numAudios === undefined || this.#isAsked) return;
    this.#isAsked = true;
    this.#send({ case: 'mediaSectionsRequirement', value: { numAudios } });
  }

  #othersVoices(): Voice[] {
    if (!this.info.permission?.canSubscribe) return [];
    return this.#others().flatMap(other => Array.from(other.#voices.values()));
  }

  #tellOthers(): void {
    for (const other of this.#others()) other.#send({ case: 'update', value: { participants: [this.info] } });
  }
}
