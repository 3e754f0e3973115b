import { QueryStatus } from '@reduxjs/toolkit/query';
import { useEffect, useState } from 'react';
import { useStore } from 'react-redux';
import type { RootState } from '../store/store.ts';

/** However long the screen's own answers take, the frame's questions are asked by then. */
const LONGEST_WAIT_MS = 2000;

const isAsking = ({ api }: RootState) =>
  Object.values(api.queries).some(entry => entry?.status === QueryStatus.pending);

/** Whether the screen inside the frame has shown what it asked for first. It stays so from then on. */
export const useIsScreenServed = () => {
  const store = useStore<RootState>();
  const [isServed, setIsServed] = useState(false);

  useEffect(() => {
    if (isServed) return undefined;
    const serve = () => setIsServed(true);
    const limit = setTimeout(serve, LONGEST_WAIT_MS);
    let frame = 0;
    let painted: ReturnType<typeof setTimeout> | undefined;
    const stopWaiting = () => {
      cancelAnimationFrame(frame);
      clearTimeout(painted);
    };
    const look = () => {
      stopWaiting();
      if (isAsking(store.getState())) return;
      frame = requestAnimationFrame(() => {
        painted = setTimeout(serve);
      });
    };
    const stopLooking = store.subscribe(look);
    look();
    return () => {
      stopLooking();
      stopWaiting();
      clearTimeout(limit);
    };
  }, [isServed, store]);

  return isServed;
};
