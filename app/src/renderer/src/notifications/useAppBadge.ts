import { useEffect } from 'react';

/** The number on the application's icon. It goes when nobody is signed in any more. */
export const useAppBadge = (unread: number) => {
  useEffect(() => void window.api?.app?.setBadgeCount?.(unread), [unread]);
  useEffect(() => () => void window.api?.app?.setBadgeCount?.(0), []);
};
