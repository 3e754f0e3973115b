import { Mail } from 'lucide-react';
import type { Feature } from '../Feature.ts';
import { comingSoon } from '../loading/comingSoon.ts';
import { NAV_PATHS } from '../navigation/navPaths.ts';
import type { integrationsApi } from './integrationsApi.ts';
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
  // The dialogs that connect an account say it themselves.
  ownErrors: [
    'getOAuthUrl',
    'completeOAuth',
    'connectWithPassword',
    'getWhatsAppConnectUrl',
    'completeWhatsAppSignup',
  ] satisfies (keyof typeof integrationsApi.endpoints)[],
  afterConnecting: async () => {
    const { signalInboxChanged } = await import('./inboxChanges.ts');
    signalInboxChanged();
  },
} satisfies Feature;
