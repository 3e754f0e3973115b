import { Mail } from 'lucide-react';
import type { Feature } from '../Feature.ts';
import { INBOX_CHANNEL_PERMISSIONS } from '../inbox/inboxChannels.ts';
import { NAV_PATHS } from '../navigation/navPaths.ts';
import { repliesReducer } from './reply/repliesSlice.ts';

export const mailInboxFeature = {
  screens: [
    {
      path: NAV_PATHS.inbox,
      opensTo: INBOX_CHANNEL_PERMISSIONS,
      view: () => import('./InboxPage.tsx').then(file => file.InboxPage),
      sidebar: { section: 'main', label: 'inbox', icon: Mail },
    },
  ],
  slices: { inboxReplies: repliesReducer },
  hasDrafts: ({ inboxReplies }) => Object.keys(inboxReplies.drafts).length > 0,
} satisfies Feature;
