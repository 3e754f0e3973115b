import { screenSettings } from '../../../shared/buildSettings.ts';
import { fillConversationCalls } from '../chat/conversationCalls.ts';
import type { Feature } from '../Feature.ts';
import { huddleSessionMiddleware } from './huddleSessionMiddleware.ts';

if (screenSettings.huddlesEnabled)
  fillConversationCalls(() => import('./threadCalls.ts').then(file => file.threadCalls));

export const huddlesFeature = {
  frames: {
    'huddle-event': async event => {
      const { takeHuddleEvent } = await import('./huddleEvents.ts');
      takeHuddleEvent(event);
    },
  },
  afterConnecting: async () => {
    const { syncHuddlesAfterConnect } = await import('./syncHuddles.ts');
    await syncHuddlesAfterConnect();
  },
  beforeLogout: async () => {
    const { leaveHuddlesForLogout } = await import('./resetHuddles.ts');
    await leaveHuddlesForLogout();
  },
  middleware: [huddleSessionMiddleware],
} satisfies Feature;
