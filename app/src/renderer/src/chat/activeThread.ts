import { setShownPath } from '../notifications/shownPath.ts';
import { threadPath } from './openThread.ts';

let activeThreadId: string | null = null;

/** The direct messages on screen, or none: what arrives there is read at once. */
export const setActiveThreadId = (threadId: string | null) => {
  activeThreadId = threadId;
  setShownPath(threadId && threadPath(threadId));
};

export const isActiveThread = (threadId: string) => threadId === activeThreadId;
