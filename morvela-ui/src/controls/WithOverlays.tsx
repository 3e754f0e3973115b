import { type ReactNode, useSyncExternalStore } from 'react';
import type * as overlayControls from './overlays.ts';

export type Overlays = typeof overlayControls;

const RETRY_MS = 5000;

let overlays: Overlays | undefined;
let retry: ReturnType<typeof setTimeout> | undefined;
const waiting = new Set<() => void>();

/** Fetches the code of menus, popovers and tips, which no first picture needs. */
export const loadOverlays = async () => {
  overlays ??= await import('./overlays.ts');
  for (const draw of waiting) draw();
};

/** What a dropped line keeps away is asked for until it comes, as long as somebody waits for it. */
const loadForWaiting = () => {
  if (overlays || waiting.size === 0) return;
  loadOverlays().catch(() => {
    clearTimeout(retry);
    retry = setTimeout(loadForWaiting, RETRY_MS);
  });
};

const subscribe = (draw: () => void) => {
  waiting.add(draw);
  loadForWaiting();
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
