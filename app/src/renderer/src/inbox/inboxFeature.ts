import { Mail } from 'lucide-react';
import type { Feature } from '../Feature.ts';
import { comingSoon } from '../loading/comingSoon.ts';
import { NAV_PATHS } from '../navigation/navPaths.ts';
import { INBOX_CHANNEL_PERMISSIONS } from './inboxChannels.ts';

export const inboxFeature = {
  screens: [
    {
      path: NAV_PATHS.inbox,
      opensTo: INBOX_CHANNEL_PERMISSIONS,
      view: comingSoon,
      sidebar: { section: 'main', label: 'inbox', icon: Mail },
    },
  ],
  frames: {
    'unread-count': async count => {
      const { applyUnreadCount } = await import('./inboxChanges.ts');
      applyUnreadCount(count);
    },
  },
  afterConnecting: async () => {
    const { signalInboxChanged } = await import('./inboxChanges.ts');
    signalInboxChanged();
  },
} satisfies Feature;
