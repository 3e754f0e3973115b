import { type ComponentType, type ReactElement, useEffect, useState } from 'react';
import { flushSync } from 'react-dom';
import { createRoutesFromChildren, matchRoutes, useLocation } from 'react-router';
import { isSomeoneRemembered } from '../session/identityProvider.ts';
import { ConfirmDialog } from './ConfirmDialogHost.tsx';
import { NAV_PATHS } from './navPaths.ts';
import { ROUTES } from './routes.tsx';
import { useAppSelector } from './storeHooks.ts';
import { loadToastSurface } from './toasts.ts';
import { whenIdle } from './whenIdle.ts';

/** Where people go next from each screen. */
const LIKELY_NEXT: Record<string, string> = {
  '/login': NAV_PATHS.dashboard,
  [NAV_PATHS.dashboard]: NAV_PATHS.taskTriage,
  [NAV_PATHS.taskTriage]: `${NAV_PATHS.taskTriage}/any`,
  [NAV_PATHS.clients]: `${NAV_PATHS.clients}/any`,
  [NAV_PATHS.finances]: `${NAV_PATHS.finances}/any`,
  [NAV_PATHS.userManagement]: `${NAV_PATHS.userManagement}/any`,
  [NAV_PATHS.circle]: `${NAV_PATHS.circle}/requirements/any`,
  [NAV_PATHS.forum]: `${NAV_PATHS.forumQuestion}/any`,
};

type MaybePreloadable = ComponentType & { preload?: () => Promise<unknown> };

const routes = createRoutesFromChildren(ROUTES);

/** Fetches the code of the screen at a path, and of what is drawn around it. */
const preloadScreen = async (path: string) => {
  const elements = matchRoutes(routes, path)?.map(({ route }) => route.element as ReactElement) ?? [];
  await Promise.all(elements.map(async ({ type }) => (type as MaybePreloadable).preload?.()));
};

// What could not be fetched is reported when it is to be drawn.
const ignoreFailure = () => {};

const firstPath = () => {
  if (!isSomeoneRemembered()) return '/login';
  const path = window.location.hash.slice(1).split('?', 1)[0] ?? '';
  return ['', '/', '/login'].includes(path) ? NAV_PATHS.dashboard : path;
};

const firstScreen = preloadScreen(firstPath()).catch(ignoreFailure);

/** Fetches code before it is needed. Answers whether the first screen can be drawn. */
export const usePreloading = (): boolean => {
  const { pathname } = useLocation();
  const isSettled = useAppSelector(state => state.auth.status !== 'loading');
  const [isReady, setIsReady] = useState(false);

  // Drawn at once, the screen asks its questions before the browser paints the frame, not after.
  useEffect(() => void firstScreen.then(() => flushSync(() => setIsReady(true))), []);

  useEffect(() => {
    if (!isSettled || !isReady) return undefined;
    return whenIdle(() => {
      const next = preloadScreen(LIKELY_NEXT[pathname] ?? pathname);
      void Promise.all([next, ConfirmDialog.preload(), loadToastSurface()]).catch(ignoreFailure);
    });
  }, [isSettled, isReady, pathname]);

  return isReady;
};
