import {
  MediaStream,
  type MediaStreamTrack,
  RTCPeerConnection,
  type RTCRtpTransceiver,
  useAudioLevelIndication as audioLevel,
  useOPUS as opus,
  useVP8 as vp8,
} from 'werift';
import { settings } from '../../settings.ts';

/** What one microphone says. `id` tells the windows whose it is: `PA_person|TR_track`. */
export type Voice = { id: string; sound: MediaStreamTrack };

const EVERY_ADDRESS = ['0.0.0.0', '::'];

/** A call needs about ten. A thousand would stop the whole process for seconds. */
const MOST_SECTIONS = 100;

/** The connection to one window: brings its microphone here, and the voices of the others there. */
export class Line {
  readonly #connection: RTCPeerConnection = new RTCPeerConnection({
    // Video is agreed upon and never sent: a browser uses a refused section again for sound, which would not be understood.
    codecs: { audio: [opus()], video: [vp8()] },
    headerExtensions: { audio: [audioLevel()] },
    // Windows reach this machine directly, so they do all of the searching, and nobody outside is asked.
    iceLite: true,
    iceServers: [],
    iceUseDefaultStunServer: false,
    icePortRange: settings.callPorts,
    iceUseIpv6: false,
    iceFilterStunResponse: request => this.#isFor(String(request.getAttributeValue('USERNAME'))),
    ...(EVERY_ADDRESS.includes(settings.host)
      ? { iceAdditionalHostAddresses: ['127.0.0.1'] }
      : { iceInterfaceAddresses: { udp4: settings.host } }),
  });
  readonly #playing = new Map<RTCRtpTransceiver, Voice>();

  /** Answers an offer of the window, which then hears as many of the voices as the offer has room for. */
  async answer(offer: string, voices: Voice[]): Promise<string> {
    if (offer.split('\nm=').length > MOST_SECTIONS) throw new Error('The offer has too many sections');
    await this.#connection.setRemoteDescription({ type: 'offer', sdp: withoutExtras(offer) });
    const waiting = this.#waiting(voices);
    for (const section of this.#sections('sendonly')) {
      const before = this.#playing.get(section);
      if (before && voices.includes(before)) continue;
      // A window takes note of a new voice only where it was told of silence before.
      const next = before ? undefined : waiting.shift();
      await section.sender.replaceTrack(next?.sound ?? null);
      section.sender.setStreams(next ? [new MediaStream({ id: next.id })] : []);
      section.setDirection(next ? 'sendonly' : 'inactive');
      if (next) this.#playing.set(section, next);
      else this.#playing.delete(section);
    }
    await this.#connection.setLocalDescription(await this.#connection.createAnswer());
    return this.#connection.localDescription?.sdp ?? '';
  }

  /** What the window's own microphones say, with the name that the window gave each. */
  get sounds(): Map<MediaStreamTrack, string> {
    const sections = this.#sections('recvonly');
    return new Map(sections.map(({ receiver }) => [receiver.track, receiver.remoteTrackId ?? '']));
  }

  /** How many sections the next offer needs in addition; undefined if the window hears every voice already. */
  missing(voices: Voice[]): number | undefined {
    const waiting = this.#waiting(voices).length;
    const silent = this.#sections('sendonly').length - this.#playing.size;
    return waiting ? Math.max(0, waiting - silent) : undefined;
  }

  close(): Promise<void> {
    return this.#connection.close();
  }

  /**
   * A port is free again as soon as a call ends, and the window of that call still knocks there for a moment. Whoever has
   * it next would speak to that window instead of their own.
   */
  #isFor(knockingName: string): boolean {
    return this.#connection.iceTransports.some(({ localParameters }) =>
      knockingName.startsWith(`${localParameters.usernameFragment}:`),
    );
  }

  #waiting(voices: Voice[]): Voice[] {
    const playing = new Set(this.#playing.values());
    return voices.filter(voice => !playing.has(voice));
  }

  /** Those that the last offer left to this side to send on, or to receive on. */
  #sections(direction: 'sendonly' | 'recvonly'): RTCRtpTransceiver[] {
    return this.#connection
      .getTransceivers()
      .filter(
        section => section.kind === 'audio' && !section.stopped && section.offerDirection === direction,
      );
  }
}

/**
 * A browser may hide its addresses behind names that only its own network resolves; this side needs neither. Versions of a
 * picture (rid) are for video, and thousands of them would stop the whole process for a second.
 */
const withoutExtras = (sdp: string) =>
  sdp.replace(/^a=(candidate|end-of-candidates|rid|simulcast).*\r?\n/gm, '');
