import { type ReactNode, useSyncExternalStore } from 'react';
import { createPortal } from 'react-dom';

const GAP_PX = 12;
/** How much of the right edge the assistant covers; it keeps this up to date. */
const RIGHT = `max(1.5rem, calc(var(--kiru-footprint, 0px) + ${GAP_PX}px))`;

let dock: HTMLElement | null = null;
const listeners = new Set<() => void>();

export const registerDock = (element: HTMLElement | null) => {
  if (element === dock) return;
  dock = element;
  for (const listener of listeners) listener();
};

const subscribeDock = (listener: () => void) => {
  listeners.add(listener);
  return () => void listeners.delete(listener);
};

const getDock = () => dock;

/**
 * The column at the bottom right in which long work shows its progress. It stands above the pager of a list and the send
 * button of a composer, and what is beneath can still be clicked.
 */
export const FloatingDockHost = () => (
  <div
    id="floating-dock"
    ref={registerDock}
    className="pointer-events-none fixed bottom-24 z-400 flex flex-col items-end gap-3"
    style={{ right: RIGHT, width: `min(24rem, calc(100vw - ${RIGHT} - 1rem))` }}
  />
);

/** Draws a card into the dock, whenever there is one. A smaller order stands higher. */
export const DockPortal = ({ order = 0, children }: { order?: number; children: ReactNode }) => {
  const element = useSyncExternalStore(subscribeDock, getDock);
  return (
    element &&
    createPortal(
      <div className="pointer-events-auto flex min-h-0 w-full justify-end" style={{ order }}>
        {children}
      </div>,
      element,
    )
  );
};
