import { store } from '../../store/store.ts';
import { createAudioRecorder, type RecorderState, SILENT } from './audioRecorder.ts';
import { createLiveTranscription, type LiveTranscription } from './liveTranscription.ts';
import type { VoiceRecording } from './recording.ts';
import { speechApi } from './speechApi.ts';

const MAX_RECORDING_MS = 60_000;
const MIN_SPEECH_MS = 300;
const MIN_SPEECH_LEVEL = 2;

const NO_MICROPHONE = 'Could not start the microphone. Check your microphone access and try again.';
const NO_SPEECH = 'No speech detected. Try recording again.';
const NOT_TRANSCRIBED = 'Could not transcribe your recording. Please try again.';
const PARTLY_TRANSCRIBED = 'Could not finish transcription. Review the partial text before sending.';

export type DictationSource = 'button' | 'shortcut';

export type PushToTalkState = RecorderState & {
  phase: 'idle' | 'starting' | 'recording' | 'finishing';
  source: DictationSource | null;
  interimTranscript: string;
  liveUnavailable: boolean;
  /** Outlives its dictation, until the next one begins. */
  error: string | null;
};

export const IDLE: PushToTalkState = {
  ...SILENT,
  phase: 'idle',
  source: null,
  interimTranscript: '',
  liveUnavailable: false,
  error: null,
};

export type PushToTalkOptions = {
  /** Before the microphone opens. */
  onStartListening: () => void;
  /** The text of a dictation that the person ended. */
  onTranscribed: (text: string) => void;
  /** A text that the person should see before it is sent: it may lack its end. */
  onReviewTranscript: (text: string) => void;
};

type Dictation = {
  live: LiveTranscription;
  unsubscribe: () => void;
  limit?: ReturnType<typeof setTimeout>;
  abortTranscript?: () => void;
};

/** One spoken text at a time, from opening the microphone to what was said. What comes late of another one is dropped. */
export const createPushToTalk = (onChange: (state: PushToTalkState) => void) => {
  let state = IDLE;
  let options: PushToTalkOptions | undefined;
  let current: Dictation | undefined;

  const change = (changes: Partial<PushToTalkState>) => {
    state = { ...state, ...changes };
    onChange(state);
  };
  const recorder = createAudioRecorder(change, () => void stopListening(true));

  const reset = (error = state.error) => {
    if (!current && error === state.error) return;
    const dictation = current;
    current = undefined;
    if (dictation) {
      clearTimeout(dictation.limit);
      dictation.abortTranscript?.();
      dictation.unsubscribe();
      dictation.live.close();
      recorder.cancelRecording();
    }
    change({ ...IDLE, error });
  };

  const startListening = async (source: DictationSource = 'button') => {
    if (current) return;
    change({ ...IDLE, phase: 'starting', source });
    options?.onStartListening();
    const live = createLiveTranscription({
      onText: interimTranscript => {
        if (current === dictation) change({ interimTranscript });
      },
      onUnavailable: reason => {
        if (current !== dictation) return;
        // Nobody should speak where nothing listens.
        if (reason) reset(reason);
        else change({ liveUnavailable: true });
      },
    });
    const dictation: Dictation = { live, unsubscribe: recorder.subscribeToChunks(live.append) };
    current = dictation;
    try {
      await recorder.startRecording();
      if (current !== dictation) return;
      change({ phase: 'recording' });
      dictation.limit = setTimeout(() => void stopListening(true), MAX_RECORDING_MS);
    } catch {
      if (current === dictation) reset(NO_MICROPHONE);
    }
  };

  const transcribe = async (dictation: Dictation, recording: Blob) => {
    const request = store.dispatch(
      speechApi.endpoints.transcribeRecording.initiate(recording, { track: false }),
    );
    dictation.abortTranscript = () => request.abort();
    const { data } = await request;
    // Whoever answers may speak another version.
    return typeof data?.text === 'string' ? data.text.trim() : data && '';
  };

  /** Without a final text, what was shown while speaking is better than nothing. */
  const keepInterimText = (message: string) => {
    const interimText = state.interimTranscript.trim();
    if (interimText) options?.onReviewTranscript(interimText);
    reset(interimText ? PARTLY_TRANSCRIBED : message);
  };

  const stopListening = async (isForReview = false) => {
    const dictation = current;
    if (!dictation || state.phase === 'finishing') return;
    if (state.phase === 'starting') {
      reset();
      return;
    }
    clearTimeout(dictation.limit);
    change({ phase: 'finishing', source: null });
    const recording = await recorder.stopRecording();
    if (current !== dictation) return;
    if (!recording.blob || !holdsSpeech(recording)) {
      reset(NO_SPEECH);
      return;
    }
    dictation.live.close();
    const text = await transcribe(dictation, recording.blob);
    if (current !== dictation) return;
    if (text) {
      reset();
      if (isForReview) options?.onReviewTranscript(text);
      else options?.onTranscribed(text);
    } else keepInterimText(text === '' ? NO_SPEECH : NOT_TRANSCRIBED);
  };

  return {
    startListening,
    stopListening,
    cancelListening: () => reset(null),
    isBusy: () => current !== undefined,
    /** One that is being written down already needs no window any more. */
    leaveWindow: () => {
      if (current && state.phase !== 'finishing') reset(null);
    },
    setOptions: (latest: PushToTalkOptions) => {
      options = latest;
    },
  };
};

const holdsSpeech = ({ durationMs, maxLevel }: VoiceRecording) =>
  durationMs >= MIN_SPEECH_MS && maxLevel >= MIN_SPEECH_LEVEL;
