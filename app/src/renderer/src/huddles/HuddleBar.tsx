import { lateScreen } from '../loading/screen.tsx';
import { useHuddleSelector } from './useHuddleSelector.ts';

const CallBar = lateScreen(() => import('./widgets/CallBar.tsx').then(file => file.CallBar));

/** The running call, wherever in the application the person is. Its code comes with the first call. */
export const HuddleBar = () => useHuddleSelector(({ call }) => call.status !== 'idle') && <CallBar />;
