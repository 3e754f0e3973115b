import { useEffect, useState } from 'react';

const PAUSE_MS = 300;

/** What is typed, without the spaces around it, once the typing has paused. */
export const usePaused = (typed: string, pauseMs = PAUSE_MS) => {
  const [text, setText] = useState(() => typed.trim());
  useEffect(() => {
    const pause = setTimeout(() => setText(typed.trim()), pauseMs);
    return () => clearTimeout(pause);
  }, [typed, pauseMs]);
  return text;
};
