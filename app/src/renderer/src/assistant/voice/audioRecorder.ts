import {
  EMPTY_RECORDING,
  levelOf,
  type PcmBatch,
  SAMPLE_RATE,
  snapshot,
  type VoiceRecording,
} from './recording.ts';
import workletUrl from './voicePcm.worklet.ts?worker&url';

const LAST_BATCH_WAIT_MS = 500;
const MICROPHONE: MediaStreamConstraints = {
  audio: { channelCount: 1, echoCancellation: true, noiseSuppression: true, autoGainControl: true },
};

export type RecorderState = {
  isRecording: boolean;
  /** From 0 to 100. */
  audioLevel: number;
};
export const SILENT: RecorderState = { isRecording: false, audioLevel: 0 };

type AudioCapture = {
  context: AudioContext;
  stream?: MediaStream;
  source?: MediaStreamAudioSourceNode;
  /** Missing while the recording starts. */
  processor?: AudioWorkletNode;
  batches: PcmBatch[];
  maxLevel: number;
  finish?: () => void;
};

/**
 * Records the microphone, once at a time. What comes late of a recording that is over changes nothing, and a microphone
 * that is granted late is closed at once.
 */
export const createAudioRecorder = (
  onChange: (state: RecorderState) => void,
  onMicrophoneLost: () => void,
) => {
  let active: AudioCapture | undefined;
  let listener: ((batch: PcmBatch) => void) | undefined;

  const openMicrophone = async (capture: AudioCapture) => {
    const stream = await navigator.mediaDevices.getUserMedia(MICROPHONE);
    if (capture !== active) {
      stopTracks(stream);
      return;
    }
    capture.stream = stream;
    // It was unplugged, or its permission was taken back. Closing it ourselves doesn't tell.
    const lose = () => capture === active && onMicrophoneLost();
    stream.getTracks().forEach(track => track.addEventListener('ended', lose));
  };

  const receive = (capture: AudioCapture, batch: PcmBatch | null) => {
    if (capture !== active) return;
    if (!batch) {
      capture.finish?.();
      return;
    }
    capture.batches.push(batch);
    listener?.(batch);
    const audioLevel = levelOf(batch);
    capture.maxLevel = Math.max(capture.maxLevel, audioLevel);
    onChange({ isRecording: true, audioLevel });
  };

  const connect = async (capture: AudioCapture) => {
    const { context, stream } = capture;
    // An explicit count has the sound mixed down to one channel.
    const oneChannel = { channelCount: 1, channelCountMode: 'explicit' } as const;
    const processor = new AudioWorkletNode(context, 'kiru-voice-pcm', oneChannel);
    capture.source = context.createMediaStreamSource(stream!);
    capture.processor = processor;
    processor.port.addEventListener('message', ({ data }: MessageEvent<PcmBatch | null>) =>
      receive(capture, data),
    );
    processor.port.start();
    // What leads nowhere isn't run. Nothing is heard: the processor puts out silence.
    capture.source.connect(processor).connect(context.destination);
    if (context.state === 'suspended') await context.resume();
  };

  const cancelRecording = () => {
    const capture = active;
    if (!capture) return;
    active = undefined;
    closeCapture(capture);
    capture.finish?.();
    onChange(SILENT);
  };

  return {
    cancelRecording,

    startRecording: async () => {
      if (active) return;
      const capture: AudioCapture = {
        context: new AudioContext({ sampleRate: SAMPLE_RATE }),
        batches: [],
        maxLevel: 0,
      };
      active = capture;
      try {
        await Promise.all([openMicrophone(capture), capture.context.audioWorklet.addModule(workletUrl)]);
        if (capture !== active) return;
        await connect(capture);
        if (capture === active) onChange({ isRecording: true, audioLevel: 0 });
      } catch (error) {
        if (capture === active) cancelRecording();
        throw error;
      }
    },

    stopRecording: async (): Promise<VoiceRecording> => {
      const capture = active;
      if (!capture?.processor) {
        cancelRecording();
        return EMPTY_RECORDING;
      }
      const { promise, resolve } = Promise.withResolvers<void>();
      capture.finish = resolve;
      const patience = setTimeout(resolve, LAST_BATCH_WAIT_MS);
      capture.processor.port.postMessage('flush', []);
      await promise;
      clearTimeout(patience);
      if (capture !== active) return EMPTY_RECORDING;
      cancelRecording();
      return snapshot(capture.batches, capture.maxLevel);
    },

    /** One listener hears each batch as it comes; a later one takes its place. */
    subscribeToChunks: (heard: (batch: PcmBatch) => void) => {
      listener = heard;
      return () => {
        if (listener === heard) listener = undefined;
      };
    },
  };
};

const stopTracks = (stream?: MediaStream) => stream?.getTracks().forEach(track => track.stop());

const closeCapture = ({ context, stream, source, processor }: AudioCapture) => {
  source?.disconnect();
  processor?.disconnect();
  processor?.port.close();
  stopTracks(stream);
  // One that fails to close has nothing left to hear.
  void context.close().catch(() => {});
};
