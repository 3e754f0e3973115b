import { registerBadgeIpc } from './badge.ts';
import { registerSystemResumeEvents } from './systemResume.ts';

export const registerAppSignals = () => {
  registerBadgeIpc();
  registerSystemResumeEvents();
};
