import { type ComponentType, lazy, useState } from 'react';

type Load<Props> = () => Promise<ComponentType<Props>>;

/**
 * A view whose code is fetched when it is first drawn, or earlier by `preload`. Once it is there it is drawn at
 * once: a loading state would stay for a third of a second, however short the wait.
 */
export const screen = <Props extends object>(load: Load<Props>) => {
  let loaded: ComponentType<Props> | undefined;
  const preload = async () => {
    loaded = await load();
    return { default: loaded };
  };
  const Screen = (props: Props) => {
    // A new attempt each time: what a dropped line kept away is fetched again after "Try again".
    const [View] = useState(() => loaded ?? (lazy(preload) as unknown as ComponentType<Props>));
    return <View {...props} />;
  };
  return Object.assign(Screen, { preload });
};

/** Signing in does without the kit's controls and most texts. The outermost view that needs them brings them along. */
export const withControlKit =
  <Props extends object>(load: Load<Props>): Load<Props> =>
  async () => {
    const [View, { ControlKit }] = await Promise.all([
      load(),
      import('./ControlKit.tsx'),
      import('../locales/screenTexts.ts'),
    ]);
    return props => (
      <ControlKit>
        <View {...props} />
      </ControlKit>
    );
  };
