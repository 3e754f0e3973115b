import { PERMISSIONS } from '@morvela/contract/permissions';
import { AppShell, useIsMobile, WithOverlays } from '@morvela/ui';
import { CircleQuestionMark } from 'lucide-react';
import { useState } from 'react';
import { Outlet, useLocation } from 'react-router';
import { useLeavingNavigate } from '../forms/leaving.ts';
import { commonTexts } from '../locales/enCommon.ts';
import { AppVersion } from '../window/AppVersion.tsx';
import { EnvBadge } from '../window/EnvBadge.tsx';
import { MorvelaIcon, MorvelaWordmark } from '../window/MorvelaLogo.tsx';
import { NAV_PATHS } from '../navigation/navPaths.ts';
import { lateScreen } from '../loading/screen.tsx';
import { useAppSelector } from '../store/storeHooks.ts';
import { AiAssistant } from '../assistant/AiAssistant.tsx';
import { KiruTitleBarButton } from '../assistant/KiruTitleBarButton.tsx';
import { HuddleBar } from '../huddles/HuddleBar.tsx';
import { IncomingHuddleCall } from '../huddles/IncomingHuddleCall.tsx';
import { useHuddleFirmReset } from '../huddles/useHuddleFirmReset.ts';
import { NotificationBell } from '../notifications/NotificationBell.tsx';
import { usePermissions } from '../permissions/usePermissions.ts';
import { useChatWebsocket } from '../realtime/useChatWebsocket.ts';
import { useUpdateSidebarAction } from '../updates/useUpdateSidebarAction.tsx';
import { FloatingDockHost } from '../widgets/floatingDock.tsx';
import { RefreshButton } from './RefreshButton.tsx';
import { TitleBar } from './TitleBar.tsx';
import { UserMenu } from './UserMenu.tsx';
import { useIsScreenServed } from './useIsScreenServed.ts';
import { ControlKit } from '../theme/ControlKit.tsx';
import { useNavSections } from './useNavSections.tsx';
import './frame.css';

// They show once the screen inside the frame does, and their code comes then.
const ProfileCompletionWidget = lateScreen(() =>
  import('../onboarding/ProfileCompletionWidget.tsx').then(file => file.ProfileCompletionWidget),
);
const AttendanceStatusControl = lateScreen(() =>
  import('../hrms/AttendanceStatusControl.tsx').then(file => file.AttendanceStatusControl),
);
const BulkImportHost = lateScreen(() =>
  import('../clients/BulkImportHost.tsx').then(file => file.BulkImportHost),
);
const ClientEnrichmentHost = lateScreen(() =>
  import('../clients/ClientEnrichmentHost.tsx').then(file => file.ClientEnrichmentHost),
);

/** The frame around every screen of a signed-in user, and what must stay alive while they move about. */
export const AppLayout = () => {
  const { t } = commonTexts;
  const { pathname } = useLocation();
  const navigate = useLeavingNavigate();
  const isScreenServed = useIsScreenServed();
  const navSections = useNavSections(isScreenServed);
  const user = useAppSelector(state => state.auth.user);
  const { has } = usePermissions();
  const [isCollapsed, setIsCollapsed] = useState(false);
  const isNarrow = useIsMobile();
  const [isDrawerOpen, setIsDrawerOpen] = useState(false);
  const updateAction = useUpdateSidebarAction(isCollapsed);
  useChatWebsocket();
  useHuddleFirmReset();

  const frameClasses = [
    'app-frame',
    pathname === NAV_PATHS.help && 'app-frame--help-active',
    updateAction && 'app-frame--has-update',
  ];
  const namedHelpIcon = <CircleQuestionMark size={18} aria-label={t('actions.help')} />;
  const helpAction = {
    key: 'help',
    label: t('actions.help'),
    icon: isCollapsed ? (
      <WithOverlays fallback={namedHelpIcon}>
        {({ Tooltip }) => (
          <Tooltip title={t('actions.help')} placement="right">
            {namedHelpIcon}
          </Tooltip>
        )}
      </WithOverlays>
    ) : (
      <CircleQuestionMark size={18} />
    ),
    onClick: () => void navigate(NAV_PATHS.help),
  };

  return (
    <ControlKit>
      <div className={frameClasses.filter(Boolean).join(' ')}>
        <TitleBar
          sidebarCollapsed={isNarrow ? !isDrawerOpen : isCollapsed}
          onToggleSidebar={() => (isNarrow ? setIsDrawerOpen(!isDrawerOpen) : setIsCollapsed(!isCollapsed))}
          actions={
            <>
              {isScreenServed && (
                <>
                  <ProfileCompletionWidget />
                  {has(PERMISSIONS.HRMS_ATTENDANCE_VIEW_OWN) && <AttendanceStatusControl />}
                </>
              )}
              <KiruTitleBarButton />
              <NotificationBell />
              <RefreshButton />
              {user && <UserMenu user={user} />}
            </>
          }
        />
        <AppShell
          appName={t('app.name')}
          logo={
            <div className="app-brand">
              <div className="app-brand__row">
                <MorvelaIcon className="app-brand__icon" />
                <MorvelaWordmark className="app-brand__wordmark" />
                <AppVersion className="text-neutral-500" />
              </div>
              <EnvBadge />
            </div>
          }
          logoCollapsed={<MorvelaIcon aria-label={t('app.name')} />}
          navSections={navSections}
          currentPath={pathname}
          onNavigate={href => void navigate(href)}
          collapsed={isCollapsed}
          onCollapsedChange={setIsCollapsed}
          drawerOpen={isDrawerOpen && isNarrow}
          onDrawerOpenChange={setIsDrawerOpen}
          bottomActions={updateAction ? [updateAction, helpAction] : [helpAction]}
        >
          <Outlet />
          <BulkImportHost />
          {isScreenServed && has(PERMISSIONS.CLIENTS_VIEW) && <ClientEnrichmentHost />}
          <AiAssistant />
          <FloatingDockHost />
          <HuddleBar />
          <IncomingHuddleCall />
        </AppShell>
      </div>
    </ControlKit>
  );
};
