import { Navigate, Outlet, Route } from 'react-router';
import { SentryRoutes } from '../errorReports/SentryRoutes.tsx';
import type { FeatureScreen } from '../Feature.ts';
import { screens } from '../features.ts';
import { screen } from '../loading/screen.tsx';
import { NAV_PATHS } from '../navigation/navPaths.ts';
import {
  KycRoute,
  PasswordChangeRoute,
  ProtectedLayout,
  PublicOnlyRoutes,
  RequirePermission,
  RequireSelfOrPermission,
} from './guards.tsx';

const LoginPage = screen(() => import('../session/signIn/LoginPage.tsx').then(file => file.LoginPage));
const PasswordChangePage = screen(() =>
  import('../session/passwordChange/PasswordChangePage.tsx').then(file => file.PasswordChangePage),
);
const KycVerificationPage = screen(() =>
  import('../onboarding/KycVerificationPage.tsx').then(file => file.KycVerificationPage),
);
const ScreenInFrame = screen(() => import('./ScreenInFrame.tsx').then(file => file.ScreenInFrame));

const toDashboard = <Navigate replace to={NAV_PATHS.dashboard} />;

const guardOf = ({ opensTo, personInPath }: FeatureScreen) => {
  if (opensTo === 'everybody') return <Outlet />;
  if (personInPath) return <RequireSelfOrPermission param={personInPath} permissions={opensTo} />;
  return <RequirePermission permissions={opensTo} />;
};

const toRoute = (declared: FeatureScreen) => {
  const { path, view, gate: Gate = Outlet } = declared;
  const Page = screen(view);
  return (
    <Route key={path} element={guardOf(declared)}>
      <Route element={<Gate />}>
        <Route path={path} element={<Page />} />
      </Route>
    </Route>
  );
};

/** Which screen stands at which path, and who may open it. What features add comes from their declarations. */
export const ROUTES = (
  <>
    <Route path="/" element={toDashboard} />
    <Route element={<PublicOnlyRoutes />}>
      <Route path="/login" element={<LoginPage />} />
    </Route>
    <Route element={<KycRoute />}>
      <Route path={NAV_PATHS.kyc} element={<KycVerificationPage />} />
    </Route>
    <Route element={<PasswordChangeRoute />}>
      <Route path={NAV_PATHS.passwordChange} element={<PasswordChangePage />} />
    </Route>
    <Route element={<ProtectedLayout />}>
      <Route element={<ScreenInFrame />}>{screens.map(toRoute)}</Route>
    </Route>
    <Route path="*" element={toDashboard} />
  </>
);

export const AppRoutes = () => <SentryRoutes>{ROUTES}</SentryRoutes>;
