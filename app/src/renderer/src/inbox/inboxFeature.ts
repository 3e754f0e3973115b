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
} satisfies Feature;
