import { type ReactNode, useSyncExternalStore } from 'react';
import type * as overlayControls from './overlays.ts';

export type Overlays = typeof overlayControls;

let overlays: Overlays | undefined;
const waiting = new Set<() => void>();

/** Fetches the code of menus, popovers and tips, which no first picture needs. */
export const loadOverlays = async () => {
  overlays ??= await import('./overlays.ts');
  for (const draw of waiting) draw();
};

const subscribe = (draw: () => void) => {
  waiting.add(draw);
  // What could not be fetched is asked for again with the next overlay, and then all of them are drawn.
  if (!overlays) loadOverlays().catch(() => {});
  return () => waiting.delete(draw);
};

export type WithOverlaysProps = {
  children: (overlays: Overlays) => ReactNode;
  /** Stands there until the code has come. */
  fallback?: ReactNode;
};

/** Draws with the control kit's overlays. Their code, and the theme, come when the first of them is needed. */
export function WithOverlays({ children, fallback }: WithOverlaysProps) {
  const loaded = useSyncExternalStore(subscribe, () => overlays);
  if (!loaded) return fallback;
  return <loaded.ThemeProvider>{children(loaded)}</loaded.ThemeProvider>;
}
