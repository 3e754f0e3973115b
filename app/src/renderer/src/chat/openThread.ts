import { NAV_PATHS } from '../navigation/navPaths.ts';

export const openThread = (threadId: string) => {
  window.location.hash = `${NAV_PATHS.mdm}?thread=${encodeURIComponent(threadId)}`;
};

/** From outside the window, which comes to the front. */
export const focusAndOpen = (threadId: string) => {
  void window.api?.window?.focus?.();
  openThread(threadId);
};
