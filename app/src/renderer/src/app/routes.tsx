import { PERMISSIONS } from '@morvela/contract/permissions';
import { Navigate, Route } from 'react-router';
import { SentryRoutes } from '../errorReports/SentryRoutes.tsx';
import { INBOX_CHANNEL_PERMISSIONS } from '../inbox/inboxChannels.ts';
import {
  KycRoute,
  PasswordChangeRoute,
  ProtectedLayout,
  PublicOnlyRoutes,
  RequirePermission,
  RequireSelfOrPermission,
} from './guards.tsx';
import { NAV_PATHS } from '../navigation/navPaths.ts';
import * as screens from './screens.tsx';

const toDashboard = <Navigate replace to={NAV_PATHS.dashboard} />;

/** Any one of the keys opens the routes inside. */
const anyOf = (...permissions: string[]) => <RequirePermission permissions={permissions} />;

/** Which screen stands at which path, and who may open it. */
export const ROUTES = (
  <>
    <Route path="/" element={toDashboard} />
    <Route element={<PublicOnlyRoutes />}>
      <Route path="/login" element={<screens.LoginPage />} />
    </Route>
    <Route element={<KycRoute />}>
      <Route path={NAV_PATHS.kyc} element={<screens.KycVerificationPage />} />
    </Route>
    <Route element={<PasswordChangeRoute />}>
      <Route path={NAV_PATHS.passwordChange} element={<screens.PasswordChangePage />} />
    </Route>
    <Route element={<ProtectedLayout />}>
      <Route element={<screens.ScreenInFrame />}>
        <Route element={anyOf(PERMISSIONS.DASHBOARD_VIEW)}>
          <Route path={NAV_PATHS.dashboard} element={<screens.DashboardPage />} />
        </Route>
        <Route path={NAV_PATHS.help} element={<screens.HelpPage />} />
        <Route element={anyOf(...INBOX_CHANNEL_PERMISSIONS)}>
          <Route path={NAV_PATHS.inbox} element={<screens.InboxPage />} />
        </Route>
        <Route element={anyOf(PERMISSIONS.INBOX_VIEW, PERMISSIONS.HRMS_VIEW)}>
          <Route path={NAV_PATHS.mdm} element={<screens.MdmPage />} />
        </Route>
        <Route element={anyOf(PERMISSIONS.TASKS_VIEW_ASSIGNED, PERMISSIONS.TASKS_VIEW_ALL)}>
          <Route path={NAV_PATHS.taskTriage} element={<screens.TaskTriagePage />} />
          <Route path={`${NAV_PATHS.taskTriage}/:id`} element={<screens.TaskDetailPage />} />
        </Route>
        <Route element={anyOf(PERMISSIONS.CLIENTS_VIEW)}>
          <Route path={NAV_PATHS.clients} element={<screens.ClientsPage />} />
          <Route path={`${NAV_PATHS.clients}/:id`} element={<screens.ClientProfilePage />} />
        </Route>
        <Route element={anyOf(PERMISSIONS.HRMS_VIEW)}>
          <Route path={NAV_PATHS.circle} element={<screens.CirclePage />} />
          <Route
            path={`${NAV_PATHS.circle}/requirements/:id`}
            element={<screens.CircleRequirementPage mode="requirement" />}
          />
          <Route
            path={`${NAV_PATHS.circle}/tasks/:id`}
            element={<screens.CircleRequirementPage mode="task" />}
          />
        </Route>
        <Route element={anyOf(PERMISSIONS.KNOWLEDGEBASE_VIEW)}>
          <Route path={NAV_PATHS.knowledgebase} element={<screens.KnowledgebasePage />} />
        </Route>
        <Route element={anyOf(PERMISSIONS.FINANCES_VIEW)}>
          <Route path={NAV_PATHS.finances} element={<screens.FinancesPage />} />
          <Route path={`${NAV_PATHS.finances}/:id`} element={<screens.InvoiceDetailPage />} />
        </Route>
        <Route element={anyOf(PERMISSIONS.USERS_VIEW)}>
          <Route path={NAV_PATHS.userManagement} element={<screens.UserManagementPage />} />
        </Route>
        <Route element={<RequireSelfOrPermission param="id" permissions={[PERMISSIONS.USERS_VIEW]} />}>
          <Route path={`${NAV_PATHS.userManagement}/:id`} element={<screens.UserProfilePage />} />
        </Route>
        <Route element={anyOf(PERMISSIONS.HRMS_VIEW)}>
          <Route path={NAV_PATHS.hrms} element={<screens.HrmsPage />} />
        </Route>
        <Route path={NAV_PATHS.settings} element={<screens.SettingsPage />} />
        <Route element={anyOf(PERMISSIONS.KNOWLEDGEBASE_VIEW)}>
          <Route path={NAV_PATHS.forumJoin} element={<screens.ForumJoinPage />} />
          <Route element={<screens.ForumGate />}>
            <Route path={NAV_PATHS.forum} element={<screens.ForumPage />} />
            <Route path={`${NAV_PATHS.forumQuestion}/:id`} element={<screens.QuestionDetailPage />} />
            <Route path={`${NAV_PATHS.forumMember}/:profileId`} element={<screens.ForumProfilePage />} />
            <Route path={NAV_PATHS.forumModeration} element={<screens.ForumModerationPage />} />
          </Route>
        </Route>
      </Route>
    </Route>
    <Route path="*" element={toDashboard} />
  </>
);

export const AppRoutes = () => <SentryRoutes>{ROUTES}</SentryRoutes>;
