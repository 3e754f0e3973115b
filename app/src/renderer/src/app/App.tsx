import { useState } from 'react';
import { useAuthBootstrap } from '../session/useAuthBootstrap.ts';
import { LongStart } from '../session/LongStart.tsx';
import { useUpdateStatus } from '../updates/useUpdateStatus.ts';
import { AppRoutes } from './routes.tsx';
import { lateScreen } from '../loading/screen.tsx';
import { Splash } from './Splash.tsx';
import { useAppSelector } from '../store/storeHooks.ts';
import { usePreloading } from './usePreloading.ts';
import { useTitleBarOverlaySync } from './useTitleBarOverlaySync.ts';

const UpdateModal = lateScreen(() => import('../updates/UpdateModal.tsx').then(file => file.UpdateModal));

/** The prompt remembers which update was put off, so it stays once it was needed. */
const useHasSeenUpdate = () => {
  const isUpdateReady = useUpdateStatus().status === 'ready';
  const [hasSeenUpdate, setHasSeenUpdate] = useState(isUpdateReady);
  if (isUpdateReady && !hasSeenUpdate) setHasSeenUpdate(true);
  return hasSeenUpdate;
};

export function App() {
  useAuthBootstrap();
  useTitleBarOverlaySync();
  const hasSeenUpdate = useHasSeenUpdate();
  const isReady = usePreloading();
  const isLoading = useAppSelector(state => state.auth.status === 'loading');
  if (isLoading || !isReady)
    return (
      <>
        <Splash />
        <LongStart />
      </>
    );
  return (
    <>
      {hasSeenUpdate && <UpdateModal />}
      <AppRoutes />
    </>
  );
}
