import { extractSentences, playbackErrorMessage, preferredLocalVoice, stripMarkdown } from './spokenText.ts';

const RATE = 1.12;
const START_TIMEOUT_MS = 4000;
const MS_PER_CHARACTER = 150;
const START_TIMEOUT_MESSAGE = 'Voice playback didn’t start. Check your sound output and try again.';
const COMPLETION_TIMEOUT_MESSAGE = 'Voice playback stopped responding. Select Play reply to try again.';
const NOTHING_READABLE = 'There is no readable text in this reply.';

/** Another voice may do what the chosen one can't. */
const VOICE_FAILURES = new Set(['voice-unavailable', 'language-unavailable', 'synthesis-failed']);

export type VoiceOutputState = { state: 'idle' | 'starting' | 'speaking'; error: string | null };
export const QUIET: VoiceOutputState = { state: 'idle', error: null };

const completionLimit = (sentence: string) =>
  Math.min(120_000, Math.max(20_000, (sentence.length * MS_PER_CHARACTER) / RATE + 5000));

/** For finding out why a machine stays silent: no word of what is read. */
export const logPlayback = (event: string, details: Record<string, unknown> = {}, isBad = false) =>
  console[isBad ? 'warn' : 'info']('[KIRU playback]', event, details);

/**
 * Reads answers aloud, sentence by sentence while they come. The engine's events count only for the sentence that it was
 * given last.
 */
export const createVoiceOutput = (onChange: (state: VoiceOutputState) => void) => {
  const engine = globalThis.speechSynthesis as SpeechSynthesis | undefined;
  let buffer = '';
  let queue: string[] = [];
  /** Kept, since some engines forget to tell of one that nobody holds. */
  let active: SpeechSynthesisUtterance | undefined;
  let preferredVoice: SpeechSynthesisVoice | undefined;
  let limit: ReturnType<typeof setTimeout> | undefined;
  let hasFailed = false;
  let attempt = 0;
  let source: 'automatic' | 'manual' = 'automatic';

  const chooseVoice = () => {
    const voices = engine?.getVoices() ?? [];
    preferredVoice = preferredLocalVoice(voices);
    const localCount = voices.filter(({ localService }) => localService).length;
    logPlayback('voices', {
      count: voices.length,
      localCount,
      hasDefault: voices.some(voice => voice.default),
    });
  };

  const clearPlayback = () => {
    clearTimeout(limit);
    queue = [];
    buffer = '';
    if (!active) return;
    active = undefined;
    engine?.cancel();
  };

  const fail = (error: string) => {
    hasFailed = true;
    clearPlayback();
    onChange({ state: 'idle', error });
  };

  const speakNext = () => {
    const sentence = queue.shift();
    if (sentence === undefined) onChange(QUIET);
    else speak(sentence);
  };

  const speak = (sentence: string) => {
    attempt += 1;
    const thisAttempt = attempt;
    if (!engine) {
      logPlayback('error', { attempt, code: 'synthesis-unavailable' }, true);
      fail(playbackErrorMessage('synthesis-unavailable'));
      return;
    }
    const handedOverAt = Date.now();
    const voice = preferredVoice;
    let hasStarted = false;
    let boundaries = 0;
    const log = (event: string, details: Record<string, unknown> = {}, isBad = false) =>
      logPlayback(event, { attempt: thisAttempt, elapsedMs: Date.now() - handedOverAt, ...details }, isBad);
    const engineState = () => ({ speaking: engine.speaking, pending: engine.pending, paused: engine.paused });

    /** Once for each sentence: the second time there is no preferred voice any more. */
    const tryDefaultVoice = () => {
      if (hasStarted || !voice) return false;
      clearTimeout(limit);
      active = undefined;
      preferredVoice = undefined;
      engine.cancel();
      speak(sentence);
      return true;
    };

    logPlayback('request', {
      attempt,
      source,
      voice: voice ? 'preferred-local' : 'system-default',
      queued: queue.length,
      ...engineState(),
      userActivated: navigator.userActivation?.hasBeenActive ?? false,
    });
    try {
      const utterance = new SpeechSynthesisUtterance(sentence);
      utterance.rate = RATE;
      if (voice) utterance.voice = voice;
      active = utterance;
      const on = <Event extends keyof SpeechSynthesisUtteranceEventMap>(
        event: Event,
        react: (event: SpeechSynthesisUtteranceEventMap[Event]) => void,
      ) => utterance.addEventListener(event, told => active === utterance && react(told));

      on('start', () => {
        log('start');
        hasStarted = true;
        clearTimeout(limit);
        limit = setTimeout(() => {
          log('completion-timeout', { boundaries }, true);
          fail(COMPLETION_TIMEOUT_MESSAGE);
        }, completionLimit(sentence));
        onChange({ state: 'speaking', error: null });
      });
      on('boundary', () => {
        boundaries += 1;
        if (boundaries === 1) log('progress');
      });
      on('end', () => {
        log('end', { started: hasStarted, boundaries }, !hasStarted);
        if (!hasStarted) {
          fail(START_TIMEOUT_MESSAGE);
          return;
        }
        clearTimeout(limit);
        active = undefined;
        speakNext();
      });
      on('error', ({ error }) => {
        log('error', { code: error, started: hasStarted, boundaries }, true);
        if (!VOICE_FAILURES.has(error) || !tryDefaultVoice()) fail(playbackErrorMessage(error));
      });

      onChange({ state: 'starting', error: null });
      limit = setTimeout(() => {
        log('start-timeout', engineState(), true);
        if (!tryDefaultVoice()) fail(START_TIMEOUT_MESSAGE);
      }, START_TIMEOUT_MS);
      if (engine.paused) engine.resume();
      engine.speak(utterance);
    } catch (error) {
      const isRefused = error instanceof DOMException && error.name === 'NotAllowedError';
      const code = isRefused ? 'not-allowed' : 'synthesis-failed';
      log('exception', { code }, true);
      fail(playbackErrorMessage(code));
    }
  };

  const enqueue = (sentences: string[]) => {
    queue.push(...sentences.map(stripMarkdown).filter(Boolean));
    if (!active && queue.length > 0) speakNext();
  };

  const cancelSpeech = () => {
    if (active) logPlayback('cancel', { attempt });
    clearPlayback();
    hasFailed = false;
    onChange(QUIET);
  };

  return {
    /** The next piece of an answer that is still coming. */
    queueText: (piece: string) => {
      if (hasFailed) return;
      source = 'automatic';
      const { sentences, rest } = extractSentences(buffer + piece);
      buffer = rest;
      enqueue(sentences);
    },
    /** The answer is complete. */
    flushBuffer: () => {
      if (hasFailed) return;
      const rest = buffer;
      buffer = '';
      enqueue([rest]);
    },
    /** Reads a whole answer from its beginning. */
    playText: (text: string) => {
      const readable = stripMarkdown(text);
      cancelSpeech();
      if (!readable) {
        fail(NOTHING_READABLE);
        return;
      }
      source = 'manual';
      const { sentences, rest } = extractSentences(readable);
      enqueue([...sentences, rest]);
    },
    cancelSpeech,
    /** Begins to follow the voices of the machine. Gives what ends everything. */
    start: () => {
      const supported = engine !== undefined;
      const logEngine = (version?: string) =>
        logPlayback('engine', { version, protocol: location.protocol, supported });
      void Promise.resolve(window.api?.app?.getVersion?.()).then(logEngine, () => logEngine());
      chooseVoice();
      engine?.addEventListener('voiceschanged', chooseVoice);
      return () => {
        engine?.removeEventListener('voiceschanged', chooseVoice);
        clearPlayback();
      };
    },
  };
};
