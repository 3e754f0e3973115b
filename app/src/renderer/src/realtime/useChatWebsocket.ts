import { useEffect } from 'react';
import { useAppSelector } from '../store/storeHooks.ts';
import {
  connectChatSocket,
  disconnectChatSocket,
  ensureChatSocketConnected,
  reconnectChatSocketAfterResume,
  resumeAction,
} from './chatSocket.ts';

const followResume = (signal: unknown) => {
  if (resumeAction(signal) === 'reconnect') reconnectChatSocketAfterResume();
  else ensureChatSocketConnected();
};

/** Keeps this window's socket open while someone is signed in. It belongs to one person in one firm. */
export const useChatWebsocket = () => {
  const person = useAppSelector(({ auth }) =>
    auth.status === 'authenticated' ? `${auth.user?.id} ${auth.user?.activeFirmId}` : null,
  );

  useEffect(() => {
    if (person === null) return undefined;
    connectChatSocket();
    const stopFollowing = window.api?.app?.onSystemResumed?.(followResume);
    window.addEventListener('online', ensureChatSocketConnected);
    return () => {
      stopFollowing?.();
      window.removeEventListener('online', ensureChatSocketConnected);
      disconnectChatSocket();
    };
  }, [person]);
};
