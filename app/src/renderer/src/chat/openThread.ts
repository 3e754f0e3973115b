import { mayLeave } from '../forms/leaving.ts';
import { NAV_PATHS } from '../navigation/navPaths.ts';

/** As notifications name it too. */
export const threadPath = (threadId: string) => `${NAV_PATHS.mdm}?thread=${encodeURIComponent(threadId)}`;

export const openThread = async (threadId: string) => {
  if (await mayLeave()) window.location.hash = threadPath(threadId);
};

/** From outside the window, which comes to the front. */
export const focusAndOpen = (threadId: string) => {
  void window.api?.window?.focus?.();
  void openThread(threadId);
};
