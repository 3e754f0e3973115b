import { sizing } from './tokens.ts';

/** Pixels. */
export const morvelaLayout = {
  sidebarWidth: sizing['sidebar-width'],
  sidebarCollapsedWidth: sizing['sidebar-collapsed-width'],
  shellDrawerWidth: sizing['shell-drawer-width'],
} as const;
