import { useEffect, useState } from 'react';
import { createVoiceOutput, QUIET } from './voiceOutput.ts';

/** Reads answers aloud with the voices of this machine. */
export const useVoiceOutput = () => {
  const [{ state, error }, setState] = useState(QUIET);
  const [{ start, ...actions }] = useState(() => createVoiceOutput(setState));
  useEffect(start, [start]);
  return { ...actions, isStarting: state === 'starting', isSpeaking: state === 'speaking', error };
};

export type VoiceOutput = ReturnType<typeof useVoiceOutput>;
