import { Outlet } from 'react-router';
import { bareScreen, screen } from '../loading/screen.tsx';

const comingSoon = () => import('./ComingSoon.tsx').then(file => file.ComingSoon);

// One line for each screen of the route table. A feature puts its own page in place of `comingSoon`:
// screen(() => import('../tasks/TaskTriagePage.tsx').then(file => file.TaskTriagePage))
export const LoginPage = bareScreen(() =>
  import('../session/signIn/LoginPage.tsx').then(file => file.LoginPage),
);
export const PasswordChangePage = bareScreen(() =>
  import('../session/passwordChange/PasswordChangePage.tsx').then(file => file.PasswordChangePage),
);
export const KycVerificationPage = screen(comingSoon);
export const AppLayout = bareScreen(() => import('../frame/AppLayout.tsx').then(file => file.AppLayout));
export const ScreenInFrame = bareScreen(() => import('./ScreenInFrame.tsx').then(file => file.ScreenInFrame));
export const DashboardPage = bareScreen(() =>
  import('../dashboard/DashboardPage.tsx').then(file => file.DashboardPage),
);
export const HelpPage = screen(comingSoon);
export const InboxPage = screen(comingSoon);
export const MdmPage = screen(comingSoon);
export const TaskTriagePage = bareScreen(() =>
  import('../tasks/TaskTriagePage.tsx').then(file => file.TaskTriagePage),
);
export const TaskDetailPage = screen(() =>
  import('../tasks/detail/TaskDetailPage.tsx').then(file => file.TaskDetailPage),
);
export const ClientsPage = screen(comingSoon);
export const ClientProfilePage = screen(comingSoon);
export const CirclePage = screen(comingSoon);
export const CircleRequirementPage = screen<{ mode: 'requirement' | 'task' }>(comingSoon);
export const KnowledgebasePage = screen(comingSoon);
export const FinancesPage = screen(comingSoon);
export const InvoiceDetailPage = screen(comingSoon);
export const UserManagementPage = screen(comingSoon);
export const UserProfilePage = screen(comingSoon);
export const HrmsPage = screen(comingSoon);
export const SettingsPage = screen(comingSoon);
/** Sends whoever has no forum profile to the page where they make one. */
export const ForumGate = Outlet;
export const ForumJoinPage = screen(comingSoon);
export const ForumPage = screen(comingSoon);
export const QuestionDetailPage = screen(comingSoon);
export const ForumProfilePage = screen(comingSoon);
export const ForumModerationPage = screen(comingSoon);
