import { useEffect, useState } from 'react';
import { createPushToTalk, IDLE } from './pushToTalk.ts';
import { listenForSpace } from './spaceHold.ts';

/**
 * Speaking to the assistant, by a button or by holding Space wherever that types nothing. What becomes of a text is said
 * with `setOptions`.
 */
export const usePushToTalk = () => {
  const [state, setState] = useState(IDLE);
  const [{ isBusy, leaveWindow, ...actions }] = useState(() => createPushToTalk(setState));
  const { startListening, stopListening, cancelListening } = actions;
  useEffect(() => {
    const stop = listenForSpace({
      isBusy,
      begin: () => void startListening('shortcut'),
      end: () => void stopListening(),
      cancel: cancelListening,
      leave: leaveWindow,
    });
    return () => {
      stop();
      cancelListening();
    };
  }, [isBusy, startListening, stopListening, cancelListening, leaveWindow]);

  const { phase, source, isRecording, audioLevel, interimTranscript, liveUnavailable, error } = state;
  const isListening = phase === 'starting' || phase === 'recording';
  return {
    ...actions,
    isListening,
    isShortcutListening: isListening && source === 'shortcut',
    isStarting: isListening && !isRecording,
    isTranscribing: phase === 'finishing',
    audioLevel,
    interimTranscript,
    liveUnavailable,
    error,
  };
};

export type PushToTalk = ReturnType<typeof usePushToTalk>;
