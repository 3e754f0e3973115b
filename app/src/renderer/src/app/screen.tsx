import { type ComponentType, lazy } from 'react';

/** A screen is fetched when it is first drawn, or earlier by `preload`, together with the texts of all screens. */
export const screen = <Props extends object>(load: () => Promise<ComponentType<Props>>) => {
  const preload = async () => {
    const [view] = await Promise.all([load(), import('../locales/screenTexts.ts')]);
    return { default: view };
  };
  return Object.assign(lazy(preload), { preload });
};
