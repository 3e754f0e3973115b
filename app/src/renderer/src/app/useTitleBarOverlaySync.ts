import { useEffect } from 'react';
import { IS_MAC } from '../window/platform.ts';

/** A page that was reloaded under a dialog leaves the window's controls dimmed. */
export const useTitleBarOverlaySync = () => {
  useEffect(() => {
    if (!IS_MAC) window.api?.window?.setTitleBarOverlayDimmed?.(false).catch(() => {});
  }, []);
};
