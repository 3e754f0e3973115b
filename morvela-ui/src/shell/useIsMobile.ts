import { useLayoutEffect, useState } from 'react';

/** Windows narrower than this, in pixels, are narrow. */
export const MOBILE_BREAKPOINT = 768;

/** False on the first drawing, then follows the window's width. */
export const useIsMobile = (): boolean => {
  const [isMobile, setIsMobile] = useState(false);
  useLayoutEffect(() => {
    const narrow = window.matchMedia(`(max-width: ${MOBILE_BREAKPOINT - 1}px)`);
    const measure = () => setIsMobile(window.innerWidth < MOBILE_BREAKPOINT);
    measure();
    narrow.addEventListener('change', measure);
    return () => narrow.removeEventListener('change', measure);
  }, []);
  return isMobile;
};
