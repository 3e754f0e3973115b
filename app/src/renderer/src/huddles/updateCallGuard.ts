import { huddleStore, isOnCall } from './huddleStore.ts';

/** Tells the host whether a call rings or runs, for it installs no update then. Lasts as long as the page. */
export const startUpdateCallGuard = () => {
  const updates = window.api?.updates;
  if (!updates) return;
  let lastTold: boolean | undefined;
  const tellHost = () => {
    const isOnCallNow = isOnCall(huddleStore.getState());
    if (isOnCallNow === lastTold) return;
    lastTold = isOnCallNow;
    updates.setOnCall?.(isOnCallNow);
  };
  tellHost();
  huddleStore.subscribe(tellHost);
};
