import { useEffect, useState } from 'react';
import { needsNewPage, tryAgainForCode } from './lineForCode.ts';

const USUAL_MS = 4000;
const NEXT_LOOK_MS = 1000;

type Wait = 'usual' | 'long' | 'endless';

const longWait = (): Wait => (needsNewPage() ? 'endless' : 'long');

/** For what stands in the place of something that is on its way: how long that takes. Only a new page ends an endless wait. */
export const useLongWait = (isLong = false) => {
  const [wait, setWait] = useState<Wait>(() => (isLong ? longWait() : 'usual'));
  useEffect(() => {
    const timer = setInterval(() => setWait(longWait()), wait === 'usual' ? USUAL_MS : NEXT_LOOK_MS);
    return () => clearInterval(timer);
  }, [wait]);
  const tryAgain = () => {
    if (wait === 'endless') window.location.reload();
    else tryAgainForCode();
    setWait('usual');
  };
  return { wait, tryAgain };
};
