import { Mail } from 'lucide-react';
import type { Feature } from '../Feature.ts';
import { comingSoon } from '../loading/comingSoon.ts';
import { NAV_PATHS } from '../navigation/navPaths.ts';
import type { inboxApi } from './inboxApi.ts';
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
  // The inbox and the dialogs that connect an account say it themselves.
  ownErrors: [
    'getInboxMessages',
    'getMessageSummary',
    'getOAuthUrl',
    'completeOAuth',
    'connectWithPassword',
    'getWhatsAppConnectUrl',
    'completeWhatsAppSignup',
  ] satisfies (keyof (typeof inboxApi.endpoints & typeof integrationsApi.endpoints))[],
  afterConnecting: async () => {
    const { signalInboxChanged } = await import('./inboxChanges.ts');
    signalInboxChanged();
  },
} satisfies Feature;
