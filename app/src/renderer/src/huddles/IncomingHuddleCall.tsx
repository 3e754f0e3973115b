import { lateScreen } from '../loading/screen.tsx';
import { useHuddleSelector } from './useHuddleSelector.ts';

const IncomingCard = lateScreen(() => import('./widgets/IncomingCard.tsx').then(file => file.IncomingCard));

/** A call that rings for the person, until they answer or it gives up. */
export const IncomingHuddleCall = () => {
  const huddle = useHuddleSelector(({ incoming }) => incoming);
  return huddle && <IncomingCard key={huddle.id} huddle={huddle} />;
};
