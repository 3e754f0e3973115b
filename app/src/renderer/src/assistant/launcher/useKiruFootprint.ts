import { useEffect, useLayoutEffect } from 'react';

/** Whatever floats in the window's corner keeps clear of the panel by this. */
const KIRU_FOOTPRINT_VAR = '--kiru-footprint';

const publishKiruFootprint = (px: number | null) => {
  const { style } = document.documentElement;
  if (px === null) style.removeProperty(KIRU_FOOTPRINT_VAR);
  else style.setProperty(KIRU_FOOTPRINT_VAR, `${px}px`);
};

/** How much of the window's right edge the panel covers. */
export const computeKiruFootprint = (
  viewportWidth: number,
  { left, width }: Pick<DOMRect, 'left' | 'width'>,
) => (width > 0 ? Math.max(0, Math.round(viewportWidth - left)) : 0);

/** Tells the rest of the frame how much room the panel takes. In full screen there is nothing to keep clear of. */
export const useKiruFootprint = (panel: HTMLElement | null, isFullScreen: boolean) => {
  useLayoutEffect(() => {
    if (!panel || isFullScreen) {
      publishKiruFootprint(0);
      return undefined;
    }
    const measure = () =>
      publishKiruFootprint(computeKiruFootprint(window.innerWidth, panel.getBoundingClientRect()));
    measure();
    window.addEventListener('resize', measure);
    const watcher = new ResizeObserver(measure);
    watcher.observe(panel);
    return () => {
      window.removeEventListener('resize', measure);
      watcher.disconnect();
    };
  }, [panel, isFullScreen]);

  useEffect(() => () => publishKiruFootprint(null), []);
};
