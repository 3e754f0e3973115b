import { type ComponentType, lazy, type ReactNode, useEffect, useState } from 'react';
import type { AppDispatch, RootState } from '../store/store.ts';
import { ScreenOnItsWay } from './ScreenOnItsWay.tsx';
import { passed, untilLoaded } from './untilLoaded.ts';

/** Asks the backend for what a screen shows first, before the screen is drawn. */
export type AskAhead = (
  user: NonNullable<RootState['auth']['user']>,
) => (dispatch: AppDispatch) => Promise<unknown>;

export type View = ComponentType & { askAhead?: AskAhead };

/**
 * A part that its screen can do without for a while: `meanwhile` stands there until its code has come, and a line that
 * drops takes nothing else away. It needs no `Suspense`, which would hold it back after the first picture.
 */
export const lateScreen = <Props extends object>(
  load: () => Promise<ComponentType<Props>>,
  usualMeanwhile?: ReactNode,
) => {
  let loaded: ComponentType<Props> | undefined;
  const fetchCode = untilLoaded(load);
  const preload = async () => {
    loaded = await fetchCode();
  };
  const Screen = ({ meanwhile = usualMeanwhile, ...props }: Props & { meanwhile?: ReactNode }) => {
    const [View, setView] = useState(() => loaded);
    useEffect(() => {
      if (!View) void preload().then(() => setView(() => loaded));
    }, [View]);
    return View ? <View {...(props as unknown as Props)} /> : meanwhile;
  };
  return Object.assign(Screen, { preload });
};

const USUAL_MS = 4000;

/**
 * A whole screen, for the routes: its code is fetched when it is first drawn, or earlier by `preload`. Once it is there
 * it is drawn at once: a loading state would stay for a third of a second, however short the wait. Until then the last
 * screen stays, but not for as long as a line is down.
 */
export const screen = (load: () => Promise<View>) => {
  let loaded: View | undefined;
  const fetchCode = untilLoaded(load);
  const preload = async () => {
    loaded = await fetchCode();
    return { default: loaded };
  };
  const LateScreen = lateScreen(load, <ScreenOnItsWay isLate />);
  const Lazy = lazy(async () => {
    const view = await Promise.race([load(), passed(USUAL_MS)]).catch(() => undefined);
    return { default: view ?? LateScreen };
  });
  const Screen = () => {
    // Chosen once: a view that changed its kind when the code is there would begin anew.
    const [View] = useState(() => loaded ?? Lazy);
    return <View />;
  };
  return Object.assign(Screen, { preload });
};
