import { flattenNavItems, type NavItem, type NavSection } from './navItems.ts';

export type AppShellRouteMatch = {
  selectedKey?: string;
  /** The keys of the matched item's ancestors, outermost first. */
  openKeys: string[];
  activeItem?: NavItem;
};

export const normalizePath = (path: string): string => {
  const bare = (path.split(/[?#]/, 1)[0] ?? '').trim();
  const rooted = bare.startsWith('/') ? bare : `/${bare}`;
  return rooted.replace(/(?<!\/)\/+$/, '') || '/';
};

/** Both paths are normalised. "/tasks" covers "/tasks/42", not "/tasks-archive"; "/" covers only itself. */
export const isSegmentMatch = (currentPath: string, candidate: string): boolean =>
  currentPath === candidate || (candidate !== '/' && currentPath.startsWith(`${candidate}/`));

/** Finds the entry whose path is the longest leading run of whole segments of the current one. */
export const matchAppShellRoute = (navSections: NavSection[], currentPath: string): AppShellRouteMatch => {
  const path = normalizePath(currentPath);
  let match: AppShellRouteMatch = { openKeys: [] };
  let longest = 0;
  for (const { item, ancestorKeys } of navSections.flatMap(section => flattenNavItems(section.items))) {
    for (const candidate of [item.href, ...(item.matchPaths ?? [])].map(normalizePath)) {
      if (candidate.length > longest && isSegmentMatch(path, candidate)) {
        longest = candidate.length;
        match = { selectedKey: item.key, openKeys: ancestorKeys, activeItem: item };
      }
    }
  }
  return match;
};
