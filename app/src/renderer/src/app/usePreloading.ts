import { useEffect, useState } from 'react';
import { useLocation } from 'react-router';
import { ConfirmDialog } from './ConfirmDialogHost.tsx';
import { NAV_PATHS } from './navPaths.ts';
import * as screens from './screens.tsx';
import { useAppSelector } from './storeHooks.ts';
import { loadToastSurface } from './toasts.ts';

/** Where people go next from each screen: it is fetched while they read or type. */
const LIKELY_NEXT: Record<string, { preload: () => Promise<unknown> }[]> = {
  '/login': [screens.AppLayout, screens.ScreenInFrame, screens.DashboardPage],
  [NAV_PATHS.dashboard]: [screens.TaskTriagePage, screens.TaskDetailPage],
  [NAV_PATHS.taskTriage]: [screens.TaskDetailPage],
  [NAV_PATHS.clients]: [screens.ClientProfilePage],
  [NAV_PATHS.finances]: [screens.InvoiceDetailPage],
  [NAV_PATHS.userManagement]: [screens.UserProfilePage],
  [NAV_PATHS.circle]: [screens.CircleRequirementPage],
  [NAV_PATHS.forum]: [screens.QuestionDetailPage],
};

/** Runs once the page has nothing better to do. */
const whenIdle = (run: () => void) => {
  const handle = requestIdleCallback(run, { timeout: 3000 });
  return () => cancelIdleCallback(handle);
};

// A failed fetch is tried again when the screen is really opened, and reported then.
const fetchAll = (loads: (() => Promise<unknown>)[]) =>
  void Promise.all(loads.map(async load => load())).catch(() => {});

/** Fetches code before it is needed. Answers whether the first screen has settled. */
export const usePreloading = () => {
  const { pathname } = useLocation();
  const hasToken = useAppSelector(state => state.auth.accessToken !== null);
  const isLoading = useAppSelector(state => state.auth.status === 'loading');
  const [isIdle, setIsIdle] = useState(false);

  // Whoever is still signed in needs the frame in a moment, while the server is asked about them.
  useEffect(() => {
    if (hasToken) fetchAll([screens.AppLayout.preload, screens.ScreenInFrame.preload]);
  }, [hasToken]);

  useEffect(() => {
    if (isLoading) return undefined;
    return whenIdle(() => {
      setIsIdle(true);
      fetchAll([
        ...(LIKELY_NEXT[pathname] ?? []).map(next => next.preload),
        ConfirmDialog.preload,
        loadToastSurface,
      ]);
    });
  }, [isLoading, pathname]);

  return isIdle;
};
