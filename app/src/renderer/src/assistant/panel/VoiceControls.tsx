import { cn, Spinner } from '@morvela/ui';
import { Mic, Square } from 'lucide-react';
import { SpaceHint } from '../voice/SpaceHint.tsx';
import type { PushToTalk } from '../voice/usePushToTalk.ts';
import type { VoiceOutput } from '../voice/useVoiceOutput.ts';
import type { PanelVoice } from './usePanelVoice.ts';
import type { SpokenReplies } from './useSpokenReplies.ts';

/** What the panel's field needs for being spoken to. */
export type ComposerVoice = {
  voice: PanelVoice;
  dictation: PushToTalk;
  speech: VoiceOutput;
  replies: SpokenReplies;
};

const HINT_ID = 'kiru-voice-shortcut';
const SMALL_BUTTON =
  'cursor-pointer rounded-md px-1.5 py-0.5 font-medium text-primary-700 hover:bg-primary-50 focus-visible:outline-2 focus-visible:outline-primary-600';

const playbackStatus = ({ error, isStarting, isSpeaking }: VoiceOutput) =>
  error ?? (isStarting ? 'Starting audio…' : isSpeaking ? 'KIRU is speaking' : '');

/** What the microphone or the loudspeaker does, or why it doesn't. */
export const VoiceStatus = ({ voice, dictation, speech, replies }: ComposerVoice) => {
  const playing = playbackStatus(speech);
  const text = voice.isInComposer ? voice.status : playing || dictation.error;
  const isBad = !voice.isInComposer && (speech.error !== null || !playing);
  if (!text) return null;
  return (
    <div className="mb-2 flex items-center gap-2 text-sm">
      <output className={cn('min-w-0 flex-1', isBad ? 'text-danger-500' : 'text-neutral-500')}>{text}</output>
      {(speech.isStarting || speech.isSpeaking) && (
        <button type="button" onClick={replies.stopReplyPlayback} className={SMALL_BUTTON}>
          Stop audio
        </button>
      )}
      {speech.error && replies.canPlayReply && (
        <button type="button" onClick={replies.playLatestReply} className={SMALL_BUTTON}>
          Play reply
        </button>
      )}
    </div>
  );
};

export const DictateButton = ({ voice, dictation }: ComposerVoice) => {
  const { isListening, isTranscribing, isShortcutListening } = dictation;
  const isRecordingHere = voice.isInComposer && isListening;
  const label = isRecordingHere ? 'Finish dictation' : 'Start dictation';
  return (
    <>
      <button
        type="button"
        aria-label={label}
        aria-pressed={isRecordingHere}
        aria-describedby={voice.isInComposer ? undefined : HINT_ID}
        title={isRecordingHere ? label : 'Start dictation or hold Space'}
        disabled={isTranscribing || isShortcutListening}
        onClick={() => void (isListening ? dictation.stopListening() : dictation.startListening())}
        className={cn(
          'flex h-7 cursor-pointer items-center gap-1 rounded-md px-1.5 text-sm font-medium text-neutral-500 focus-visible:outline-2 focus-visible:outline-primary-600 enabled:hover:bg-neutral-50 disabled:cursor-not-allowed',
          isRecordingHere && 'text-danger-500',
        )}
      >
        {isTranscribing ? (
          <Spinner size="small" />
        ) : isRecordingHere ? (
          <Square size={13} className="fill-current" aria-hidden />
        ) : (
          <Mic size={15} aria-hidden />
        )}
        {isRecordingHere ? 'Finish' : 'Dictate'}
      </button>
      {voice.isInComposer && voice.willAutoSend && (
        <span className="text-sm text-neutral-500">Auto-send on</span>
      )}
    </>
  );
};

export const VoiceHint = ({ voice, dictation }: ComposerVoice) => {
  const isHeld = dictation.isShortcutListening && !dictation.isStarting;
  return (
    <p id={voice.isInComposer ? undefined : HINT_ID} className="mt-1.5 h-4 text-xs text-neutral-500">
      {!voice.isInComposer && <SpaceHint before="Hold" after="to speak. Use Dictate while typing." />}
      {voice.isInComposer && isHeld && (
        <SpaceHint before="Release" after={voice.willAutoSend ? 'to send' : 'to review'} />
      )}
    </p>
  );
};
