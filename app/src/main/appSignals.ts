import { APP_SIGNAL_CHANNELS } from '../shared/hostChannels.ts';
import { refuseForNow } from './stillToCome.ts';
import { registerSystemResumeEvents } from './systemResume.ts';

export const registerAppSignals = () => {
  refuseForNow(APP_SIGNAL_CHANNELS.setBadgeCount);
  registerSystemResumeEvents();
};
