import { Suspense } from 'react';
import { useAuthBootstrap } from '../session/useAuthBootstrap.ts';
import { useTitleBarOverlaySync } from '../session/useTitleBarOverlaySync.ts';
import { AppRoutes } from './routes.tsx';
import { screen, withControlKit } from './screen.tsx';
import { Splash } from './Splash.tsx';
import { useAppSelector } from './storeHooks.ts';
import { usePreloading } from './usePreloading.ts';

const UpdateModal = screen(
  withControlKit(() => import('../updates/UpdateModal.tsx').then(file => file.UpdateModal)),
);

export function App() {
  useAuthBootstrap();
  useTitleBarOverlaySync();
  const isIdle = usePreloading();
  const isLoading = useAppSelector(state => state.auth.status === 'loading');
  if (isLoading) return <Splash />;
  return (
    <>
      {isIdle && (
        <Suspense>
          <UpdateModal />
        </Suspense>
      )}
      <AppRoutes />
    </>
  );
}
