import { useEffect } from 'react';
import { lateScreen } from '../loading/screen.tsx';
import { whenIdle } from '../loading/whenIdle.ts';
import { useHuddleSelector } from './useHuddleSelector.ts';

const IncomingCard = lateScreen(() => import('./widgets/IncomingCard.tsx').then(file => file.IncomingCard));

/** A call that rings for the person, until they answer or it gives up. */
export const IncomingHuddleCall = () => {
  const huddle = useHuddleSelector(({ incoming }) => incoming);
  // A call rings for a minute at most: too short to fetch code over a poor line, or from a server that was updated.
  useEffect(() => whenIdle(() => void IncomingCard.preload()), []);
  return huddle && <IncomingCard key={huddle.id} huddle={huddle} />;
};
