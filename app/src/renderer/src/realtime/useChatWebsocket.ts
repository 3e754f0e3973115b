import { useEffect } from 'react';
import { useAppSelector } from '../store/storeHooks.ts';
import { followResume } from './afterResume.ts';
import {
  connectChatSocket,
  disconnectChatSocket,
  ensureChatSocketConnected,
  followRegainedLine,
} from './chatSocket.ts';

/** Whoever comes back to the window wants to see what is new, and on a changed network an open socket may be dead. */
const followWindow = () => {
  const ended = new AbortController();
  window.addEventListener('online', followRegainedLine, { signal: ended.signal });
  window.addEventListener('focus', ensureChatSocketConnected, { signal: ended.signal });
  const stopFollowingHost = window.api?.app?.onSystemResumed?.(followResume);
  return () => {
    ended.abort();
    stopFollowingHost?.();
  };
};

/** Keeps this window's socket open while someone is signed in. It belongs to one person in one firm. */
export const useChatWebsocket = () => {
  const person = useAppSelector(({ auth }) =>
    auth.status === 'authenticated' ? `${auth.user?.id} ${auth.user?.activeFirmId}` : null,
  );

  useEffect(() => {
    if (person === null) return undefined;
    connectChatSocket();
    const stopFollowing = followWindow();
    return () => {
      stopFollowing();
      disconnectChatSocket();
    };
  }, [person]);
};
