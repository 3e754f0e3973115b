import type { JoinBundle } from '@morvela/contract/huddles';
import type { DisconnectReason, LocalAudioTrack, LocalParticipant, Participant, Room } from 'livekit-client';
import { captureError } from '../../errorReports/rendererSentry.ts';
import { inboxTexts } from '../../locales/enInbox.ts';
import { toasts } from '../../notices/toasts.ts';
import { store } from '../../store/store.ts';
import {
  announceAutoEnd,
  type CallRoom,
  forgetCallRoom,
  holdCallRoom,
  leaveHuddleCall,
  refreshActiveHuddle,
} from '../currentCall.ts';
import { huddlesApi } from '../huddlesApi.ts';
import { huddleStore, IDLE_CALL } from '../huddleStore.ts';
import { playVoice, silenceVoices } from './audioHost.ts';
import { createAutoEndWatcher } from './autoEnd.ts';
import { callErrorKey, shouldReportCallError } from './callErrors.ts';
import { closeOpenSpan, markSpeaking, startSpeechReporter, stopSpeechReporter } from './speechReporter.ts';

const { t } = inboxTexts;

/** The room's own. It leaves a connection open that the server has not answered yet, and browsers keep that for ever. */
type Engine = {
  pcManager?: { close: () => Promise<void>; publisher: { getConnectionState: () => RTCPeerConnectionState } };
};

const SEARCH_MS = 120_000;
const LONGEST_PAUSE_MS = 2000;
const LOOK_AT_LINE_MS = 1000;

/** The code for rooms comes with the first call. */
const loadClient = () => import('livekit-client');
type Client = Awaited<ReturnType<typeof loadClient>>;

/** A server that was away is found again within seconds, and not all windows come at the same moment. */
const searchForServer = {
  nextRetryDelayInMs: ({ elapsedMs }: { elapsedMs: number }) =>
    elapsedMs < SEARCH_MS ? Math.random() * LONGEST_PAUSE_MS : null,
};

const ignore = () => {};

const tellLeft = (huddleId: string) =>
  store.dispatch(huddlesApi.endpoints.leaveHuddle.initiate(huddleId)).then(ignore, ignore);

/**
 * Joins the room of a call: sends the person's microphone and plays the others. Shows its own failures. However late a
 * step is done, nothing opens once the call was left.
 */
export const connectToHuddle = async (
  { huddle, url, token }: JoinBundle,
  isSameSession = () => true,
  isStillWanted = () => true,
) => {
  while (huddleStore.getState().call.status !== 'idle') await leaveHuddleCall();
  // Telling the server of the call before takes as long as the line does.
  if (!isSameSession()) return;
  const { id: huddleId, threadId } = huddle;
  if (!isStillWanted()) {
    await tellLeft(huddleId);
    return;
  }
  let client: Client | undefined;
  let room: Room | undefined;
  let engine: Engine | undefined;
  let microphone: LocalAudioTrack | undefined;
  let lineWatch: ReturnType<typeof setInterval> | undefined;
  let isOver = false;

  const watcher = createAutoEndWatcher(reason => {
    announceAutoEnd(huddleId, reason);
    void leaveHuddleCall();
  });
  const stop = () => {
    isOver = true;
    microphone?.stop();
    watcher.stop();
    clearInterval(lineWatch);
    void stopSpeechReporter();
    removeEventListener('pagehide', hangUp);
    silenceVoices();
  };
  const hangUp = () => void room?.disconnect();
  const disconnect = async () => {
    await room?.disconnect();
    await engine?.pcManager?.close();
  };

  let opening: Promise<void> | undefined;
  /** Also when the system took it away during the call. It is always the one that `stop` closes. */
  const openMicrophone = (person: LocalParticipant) => {
    opening ??= publishMicrophone(person).finally(() => {
      opening = undefined;
    });
    return opening;
  };
  const publishMicrophone = async (person: LocalParticipant) => {
    const opened = await client!.createLocalAudioTrack();
    // The person may have left while the system asked them, or took its time. After a lost line, it is published anew.
    if (isOver || person.audioTrackPublications.size > 0) {
      opened.stop();
      return;
    }
    microphone = opened;
    await person.publishTrack(opened).catch((error: unknown) => {
      opened.stop();
      throw error;
    });
  };

  const call: CallRoom = {
    markAnswered: watcher.markAnswered,
    setMicMuted: async isMuted => {
      if (!room) return;
      if (isMuted) closeOpenSpan();
      try {
        const { localParticipant } = room;
        const isConnected = huddleStore.getState().call.status === 'connected';
        const isGone = isConnected && localParticipant.audioTrackPublications.size === 0;
        if (!isMuted && isGone) await openMicrophone(localParticipant);
        else await localParticipant.setMicrophoneEnabled(!isMuted);
      } catch (error) {
        const key = callErrorKey(error);
        toasts.error(t(`huddle.${key === 'connectError' ? 'micError' : key}`));
      }
      // The system may have taken its time to open it again.
      if (isOver) microphone?.stop();
      else showMicrophone();
    },
    close: async () => {
      stop();
      await disconnect();
    },
  };

  /** What the bar says of the microphone is read from the microphone. */
  const showMicrophone = () => {
    if (!room || isOver) return;
    const { state, localParticipant } = room;
    // A new connection publishes it anew. Meanwhile it is open, or closed, as it was.
    const isMoving = state === client!.ConnectionState.Reconnecting;
    if (isMoving && localParticipant.audioTrackPublications.size === 0) return;
    huddleStore.setCall({ isMuted: !localParticipant.isMicrophoneEnabled });
  };

  const showOthers = () => {
    if (!room || isOver) return;
    const others = [...room.remoteParticipants.values()];
    // The room itself keeps who spoke while they left.
    const speakers = [room.localParticipant, ...others].filter(({ isSpeaking }) => isSpeaking);
    huddleStore.setCall({
      remoteCount: others.length,
      mutedIds: others.filter(isMicrophoneMuted).map(({ identity }) => identity),
      speakingIds: speakers.map(({ identity }) => identity),
    });
    watcher.update(huddleStore.getState().call);
  };

  const showStatus = () => {
    const { connectedAt, status: shown } = huddleStore.getState().call;
    if (!room || isOver || !connectedAt) return;
    const line = engine?.pcManager?.publisher.getConnectionState();
    // Nothing comes or goes any more. The room itself waits for three times as long before it says so.
    const isLineDead = line === 'disconnected' || line === 'failed';
    const isConnected = room.state === client!.ConnectionState.Connected && !isLineDead;
    const status = isConnected ? 'connected' : 'reconnecting';
    if (status === shown) return;
    huddleStore.setCall({ status });
    showOthers();
    showMicrophone();
  };

  const endUnplanned = async (reason: DisconnectReason | undefined) => {
    if (isOver) return;
    stop();
    forgetCallRoom(call);
    const { notice, isTold } = disconnectOutcome(client!, reason);
    const text = notice && !isSwitching ? t(`huddle.${notice}`) : null;
    huddleStore.resetCall(text);
    if (text) toasts.warning(text);
    if (!isTold) await tellLeft(huddleId);
    await refreshActiveHuddle(threadId);
  };

  const follow = ({ RoomEvent, Track }: Client, { localParticipant }: Room) =>
    room
      ?.on(RoomEvent.TrackSubscribed, track => {
        if (track.kind === Track.Kind.Audio && !isOver) playVoice(track.attach());
      })
      .on(RoomEvent.TrackUnsubscribed, track => {
        for (const element of track.detach()) element.remove();
      })
      .on(RoomEvent.ParticipantConnected, showOthers)
      .on(RoomEvent.ParticipantDisconnected, person => {
        if (!isOver) huddleStore.setQuality(person.identity, null);
        showOthers();
      })
      .on(RoomEvent.TrackPublished, showOthers)
      .on(RoomEvent.TrackUnmuted, (_publication, person) =>
        person === localParticipant ? showMicrophone() : showOthers(),
      )
      .on(RoomEvent.TrackMuted, (publication, person) => {
        if (person === localParticipant) {
          showMicrophone();
          return;
        }
        showOthers();
        if (!isOver && publication.source === Track.Source.Microphone)
          toasts.info(t('huddle.remoteMuted', { name: person.name || person.identity }));
      })
      .on(RoomEvent.LocalTrackPublished, showMicrophone)
      .on(RoomEvent.LocalTrackUnpublished, showMicrophone)
      .on(RoomEvent.ActiveSpeakersChanged, showOthers)
      .on(RoomEvent.ConnectionQualityChanged, (quality, person) => {
        if (!isOver) huddleStore.setQuality(person.identity, quality);
      })
      .on(RoomEvent.SignalReconnecting, showStatus)
      .on(RoomEvent.Reconnecting, showStatus)
      .on(RoomEvent.Reconnected, showStatus)
      .on(RoomEvent.Disconnected, reason => void endUnplanned(reason));

  holdCallRoom(call);
  huddleStore.upsertHuddle(huddle);
  huddleStore.setCall({ ...IDLE_CALL, status: 'connecting', huddleId, threadId });
  addEventListener('pagehide', hangUp);
  try {
    client = await loadClient();
    if (isOver) return;
    room = new client.Room({
      adaptiveStream: false,
      dynacast: false,
      reconnectPolicy: searchForServer,
      // A page that asks before it is left may stay, and its call with it.
      disconnectOnPageLeave: false,
      // Muted, the microphone is closed, and the system's own sign of it goes out.
      publishDefaults: { stopMicTrackOnMute: true },
    });
    ({ engine } = room as { engine?: Engine });
    follow(client, room);
    room.localParticipant.on(client.ParticipantEvent.IsSpeakingChanged, speaks => {
      if (!isOver) markSpeaking(speaks && !huddleStore.getState().call.isMuted);
    });
    await room.connect(url, token);
    if (!isOver) await openMicrophone(room.localParticipant);
    // A voice plays once something comes of it, and its person may be silent for long.
    if (!isOver) void room.startAudio().catch(ignore);
    if (isOver) {
      await room.disconnect();
      return;
    }
    startSpeechReporter(huddleId);
    huddleStore.setCall({ status: 'connected', connectedAt: Date.now() });
    showOthers();
    showMicrophone();
    lineWatch = setInterval(showStatus, LOOK_AT_LINE_MS);
  } catch (error) {
    const wasOver = isOver;
    stop();
    forgetCallRoom(call);
    await disconnect().catch(ignore);
    if (!wasOver) fail(error, huddleId);
  }
};

const isMicrophoneMuted = (person: Participant) =>
  person.audioTrackPublications.values().some(({ isMuted }) => isMuted);

const fail = (error: unknown, huddleId: string) => {
  const key = callErrorKey(error);
  const text = t(`huddle.${key}`);
  if (huddleStore.getState().call.huddleId === huddleId) huddleStore.resetCall(text);
  toasts.error(text);
  if (shouldReportCallError(key)) captureError(error, { tags: { feature: 'huddle', step: 'connect' } });
  void tellLeft(huddleId);
};

/** What the person reads when a call ends that they did not leave, and whether the server knows of it. */
const disconnectOutcome = ({ DisconnectReason: Reason }: Client, reason: DisconnectReason | undefined) => {
  if (reason === Reason.CLIENT_INITIATED || reason === Reason.ROOM_DELETED)
    return { notice: null, isTold: true } as const;
  // Removed is who begins another call elsewhere.
  if (reason === Reason.DUPLICATE_IDENTITY || reason === Reason.PARTICIPANT_REMOVED)
    return { notice: 'joinedElsewhere', isTold: true } as const;
  return { notice: 'connectionLost', isTold: false } as const;
};

let isSwitching = false;

/** The server takes whoever joins another call out of the one before: in the same window, that is no news. */
export const whileSwitching = async <Result>(join: () => Promise<Result>) => {
  isSwitching = true;
  try {
    return await join();
  } finally {
    isSwitching = false;
  }
};
