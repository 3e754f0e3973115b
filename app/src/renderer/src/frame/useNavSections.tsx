import { PERMISSIONS } from '@morvela/contract/permissions';
import type { NavSection } from '@morvela/ui';
import {
  BookOpen,
  CalendarClock,
  IndianRupee,
  LayoutGrid,
  Mail,
  MessageCircleQuestionMark,
  MessagesSquare,
  Settings,
  Share2,
  SquareCheckBig,
  UserCog,
  Users,
  type LucideIcon,
} from 'lucide-react';
import { useMemo } from 'react';
import { useTranslation } from 'react-i18next';
import { screenSettings } from '../../../shared/buildSettings.ts';
import { NAV_PATHS } from '../navigation/navPaths.ts';
import { useGetChatThreadsQuery } from '../chat/chatApi.ts';
import {
  useGetCircleCountsQuery,
  useGetCircleMeQuery,
  useGetCircleUnreadCountQuery,
} from '../circle/circleApi.ts';
import { useGetHrmsSettingsQuery } from '../hrms/hrmsSettingsApi.ts';
import { useGetUnreadCountQuery } from '../inbox/inboxApi.ts';
import { INBOX_CHANNEL_PERMISSIONS } from '../inbox/inboxChannels.ts';
import type { enCommon } from '../locales/enCommon.ts';
import { useGetUnreadCountByCategoryQuery } from '../notifications/notificationsApi.ts';
import { usePermissions } from '../permissions/usePermissions.ts';
import { countBadge } from './countBadge.tsx';

type Screen = keyof typeof NAV_PATHS & keyof (typeof enCommon)['nav'];

/** Any one key of `openTo` shows the item; without the list everyone sees it. */
type Entry = { screen: Screen; icon: LucideIcon; openTo?: readonly string[] };

const MAIN: Entry[] = [
  { screen: 'dashboard', icon: LayoutGrid, openTo: [PERMISSIONS.DASHBOARD_VIEW] },
  { screen: 'inbox', icon: Mail, openTo: INBOX_CHANNEL_PERMISSIONS },
  { screen: 'mdm', icon: MessagesSquare, openTo: [PERMISSIONS.INBOX_VIEW, PERMISSIONS.HRMS_VIEW] },
  { screen: 'taskTriage', icon: SquareCheckBig, openTo: [PERMISSIONS.TASKS_VIEW_ASSIGNED] },
  { screen: 'clients', icon: Users, openTo: [PERMISSIONS.CLIENTS_VIEW] },
  { screen: 'circle', icon: Share2, openTo: [PERMISSIONS.HRMS_VIEW] },
  { screen: 'forum', icon: MessageCircleQuestionMark, openTo: [PERMISSIONS.KNOWLEDGEBASE_VIEW] },
  { screen: 'knowledgebase', icon: BookOpen, openTo: [PERMISSIONS.KNOWLEDGEBASE_VIEW] },
];

const ADMIN: Entry[] = [
  { screen: 'finances', icon: IndianRupee, openTo: [PERMISSIONS.FINANCES_VIEW] },
  { screen: 'userManagement', icon: UserCog, openTo: [PERMISSIONS.USERS_VIEW] },
  { screen: 'hrms', icon: CalendarClock, openTo: [PERMISSIONS.HRMS_VIEW] },
  { screen: 'settings', icon: Settings },
];

/** The circle answers further questions only to those who are in it. */
const useCircleCounts = (mayAsk: boolean) => {
  const { data: me } = useGetCircleMeQuery(undefined, { skip: !mayAsk });
  const isIn = mayAsk && (me?.gate === 'ok' || me?.gate === 'restricted');
  const { data: counts } = useGetCircleCountsQuery(undefined, { skip: !isIn, refetchOnFocus: true });
  const { data: unreadChats = 0 } = useGetCircleUnreadCountQuery(undefined, { skip: !isIn });
  if (!isIn) return { pending: 0, unreadChats: 0 };
  return { pending: (counts?.pendingResponses ?? 0) + (counts?.pendingAccessRequests ?? 0), unreadChats };
};

const useDirectUnread = (mayAsk: boolean) => {
  const { unread } = useGetChatThreadsQuery(undefined, {
    skip: !mayAsk,
    selectFromResult: ({ data }) => ({
      unread: (data ?? []).reduce((sum, thread) => sum + (thread.unreadCount ?? 0), 0),
    }),
  });
  return mayAsk ? unread : 0;
};

/**
 * The sidebar's entries, as far as the user's rights and the firm's switches open them. Their counts are asked for
 * once `mayCount` says so.
 */
export const useNavSections = (mayCount: boolean): NavSection[] => {
  const { t } = useTranslation('common');
  const { has, hasAny } = usePermissions();
  const opensInbox = hasAny(INBOX_CHANNEL_PERMISSIONS);
  const opensHrms = has(PERMISSIONS.HRMS_VIEW);
  const opensKnowledge = has(PERMISSIONS.KNOWLEDGEBASE_VIEW);

  const { data: inbox } = useGetUnreadCountQuery(undefined, { skip: !mayCount || !opensInbox });
  const { data: forum = 0 } = useGetUnreadCountByCategoryQuery('FORUM', {
    skip: !mayCount || !opensKnowledge,
  });
  const { isOff } = useGetHrmsSettingsQuery(undefined, {
    skip: !opensHrms,
    selectFromResult: ({ data }) => ({ isOff: data?.hrmsEnabled === false }),
  });
  const { pending: circle, unreadChats } = useCircleCounts(mayCount && opensHrms);
  const mdm = useDirectUnread(mayCount && has(PERMISSIONS.INBOX_VIEW)) + unreadChats;
  const inboxTotal = inbox?.total ?? 0;
  // Whoever may switch it on again keeps the way there.
  const isHrmsHidden = isOff && !has(PERMISSIONS.HRMS_CONFIG_SETTINGS);

  return useMemo(() => {
    const counts: Partial<Record<Screen, number>> = { inbox: inboxTotal, mdm, circle, forum };
    const isShown = ({ screen, openTo }: Entry) =>
      (!openTo || hasAny(openTo)) &&
      (screen !== 'circle' || screenSettings.circleEnabled) &&
      (screen !== 'hrms' || !isHrmsHidden);
    const toItem = ({ screen, icon: Icon }: Entry) => ({
      key: NAV_PATHS[screen].slice(1),
      label: t(`nav.${screen}`),
      href: NAV_PATHS[screen],
      icon: <Icon size={18} />,
      badge: countBadge(counts[screen] ?? 0),
    });
    return [
      { key: 'main', label: t('shell.sectionMain'), items: MAIN.filter(isShown).map(toItem) },
      { key: 'admin', label: t('shell.sectionAdmin'), items: ADMIN.filter(isShown).map(toItem) },
    ].filter(section => section.items.length > 0);
  }, [t, hasAny, inboxTotal, mdm, circle, forum, isHrmsHidden]);
};
