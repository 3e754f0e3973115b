import { type ComponentType, lazy, useEffect, useState } from 'react';
import type { AppDispatch, RootState } from '../store/store.ts';
import { untilLoaded } from './untilLoaded.ts';

/** Asks the backend for what a screen shows first, before the screen is drawn. */
export type AskAhead = (
  user: NonNullable<RootState['auth']['user']>,
) => (dispatch: AppDispatch) => Promise<unknown>;

export type View<Props = object> = ComponentType<Props> & { askAhead?: AskAhead };
type Load<Props> = () => Promise<View<Props>>;

/** Only a new page helps: for as long as one lives, the browser remembers which code it could not fetch. */
export class ScreenNotLoaded extends Error {
  override name = 'ScreenNotLoaded';
}

/**
 * A view whose code is fetched when it is first drawn, or earlier by `preload`. Once it is there it is drawn at
 * once: a loading state would stay for a third of a second, however short the wait.
 *
 * Nothing from the control kit may be drawn directly inside it; what people wait for at the start comes sooner so.
 */
export const bareScreen = <Props extends object>(load: Load<Props>) => {
  let loaded: View<Props> | undefined;
  const preload = async () => {
    loaded = await load().catch((cause: unknown) => {
      throw new ScreenNotLoaded('The code of a screen could not be loaded', { cause });
    });
    return { default: loaded };
  };
  const Lazy = lazy(preload) as unknown as ComponentType<Props>;
  const Screen = (props: Props) => {
    // Chosen once: a view that changed its kind when the code is there would begin anew.
    const [View] = useState(() => loaded ?? Lazy);
    return <View {...props} />;
  };
  return Object.assign(Screen, { preload });
};

/** Brings along the theme of the control kit. */
const withControlKit =
  <Props extends object>(load: Load<Props>): Load<Props> =>
  async () => {
    const [View, { ControlKit }] = await Promise.all([load(), import('../theme/ControlKit.tsx')]);
    return Object.assign(
      (props: Props) => (
        <ControlKit>
          <View {...props} />
        </ControlKit>
      ),
      { askAhead: View.askAhead },
    );
  };

export const screen = <Props extends object>(load: Load<Props>) => bareScreen(withControlKit(load));

/**
 * A part that its screen can do without for a while: nothing stands there until its code has come, and a line that
 * drops meanwhile takes nothing else away. It needs no `Suspense`, which would hold it back after the first picture.
 */
export const lateScreen = <Props extends object>(load: Load<Props>) => {
  let loaded: View<Props> | undefined;
  const fetchCode = untilLoaded(withControlKit(load));
  const preload = async () => {
    loaded = await fetchCode();
  };
  const Screen = (props: Props) => {
    const [View, setView] = useState(() => loaded);
    useEffect(() => {
      if (!View) void preload().then(() => setView(() => loaded));
    }, [View]);
    return View && <View {...props} />;
  };
  return Object.assign(Screen, { preload });
};
