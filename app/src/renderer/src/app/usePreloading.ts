import { loadOverlays } from '@morvela/ui';
import { type ComponentType, type ReactElement, useEffect, useLayoutEffect, useState } from 'react';
import { createRoutesFromChildren, matchRoutes, useLocation } from 'react-router';
import { features } from '../features.ts';
import { useFirmGate } from '../session/firmGate.ts';
import { isSomeoneRemembered } from '../session/identityProvider.ts';
import { ConfirmDialog } from '../notices/ConfirmDialogHost.tsx';
import { NAV_PATHS } from '../navigation/navPaths.ts';
import { ROUTES } from './routes.tsx';
import type { AskAhead } from '../loading/screen.tsx';
import { useAppDispatch, useAppSelector } from '../store/storeHooks.ts';
import { loadToastSurface } from '../notices/toasts.ts';
import { startFetchingFirst } from '../loading/fetchingFirst.ts';
import { passed } from '../loading/untilLoaded.ts';
import { whenIdle } from '../loading/whenIdle.ts';

/** Where people go next from each screen. */
const LIKELY_NEXT: Record<string, string | undefined> = {
  '/login': NAV_PATHS.dashboard,
  ...Object.fromEntries(
    features.flatMap(({ screens = [] }) =>
      screens.map(({ path, leadsTo }, index) => [path, leadsTo ?? screens[index + 1]?.path]),
    ),
  ),
};

type MaybePreloadable = ComponentType & { preload?: () => Promise<{ default: { askAhead?: AskAhead } }> };

const routes = createRoutesFromChildren(ROUTES);

/** Fetches the code of the screen at a path, and of what is drawn around it. Answers how to ask for its data. */
const preloadScreen = async (path: string) => {
  const elements = matchRoutes(routes, path)?.map(({ route }) => route.element as ReactElement) ?? [];
  const views = await Promise.all(elements.map(async ({ type }) => (type as MaybePreloadable).preload?.()));
  return views.flatMap(view => view?.default.askAhead ?? []);
};

// What could not be fetched is reported when it is to be drawn.
const ignoreFailure = () => [];

const firstPath = () => {
  if (!isSomeoneRemembered()) return '/login';
  const path = window.location.hash.slice(1).split('?', 1)[0] ?? '';
  return ['', '/', '/login'].includes(path) ? NAV_PATHS.dashboard : path;
};

const firstScreen = preloadScreen(firstPath()).catch(ignoreFailure);

/** So long may the first picture wait for its data: to draw it without, and then again, takes longer. */
const LONGEST_WAIT_MS = 100;

/** Fetches code and data before they are needed. Answers whether the first screen can be drawn. */
export const usePreloading = (): boolean => {
  const { pathname } = useLocation();
  const dispatch = useAppDispatch();
  const isSettled = useAppSelector(state => state.auth.status !== 'loading');
  const user = useAppSelector(state => state.auth.user);
  const { passwordChange, kyc } = useFirmGate();
  const isInside = user !== null && !passwordChange && !kyc;
  const [isReady, setIsReady] = useState(false);

  // Before the next paint, which would take its time.
  useLayoutEffect(() => {
    if (!isSettled || isReady) return;
    void firstScreen
      .then(questions => {
        const answers = isInside ? questions.map(ask => dispatch(ask(user))) : [];
        return Promise.race([Promise.allSettled(answers), passed(LONGEST_WAIT_MS)]);
      })
      .then(() => setIsReady(true));
  }, [dispatch, isSettled, isReady, isInside, user]);

  useEffect(() => {
    if (!isSettled || !isReady) return undefined;
    return whenIdle(() => {
      startFetchingFirst();
      const next = preloadScreen(LIKELY_NEXT[pathname] ?? pathname);
      void Promise.all([next, ConfirmDialog.preload(), loadToastSurface(), loadOverlays()]).catch(
        ignoreFailure,
      );
    });
  }, [isSettled, isReady, pathname]);

  return isReady;
};
