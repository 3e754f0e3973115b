import type { ReactNode } from 'react';

export type NavItem = {
  /** Unique across all sections and levels. */
  key: string;
  /** A text or number also serves as the top bar's title. */
  label: ReactNode;
  icon?: ReactNode;
  href: string;
  /** A text or number becomes the red pill; any other node is shown as it is. */
  badge?: ReactNode;
  disabled?: boolean;
  children?: NavItem[];
  /** Further paths under which the entry counts as the current one. */
  matchPaths?: string[];
};

export type NavSection = {
  key: string;
  label?: ReactNode;
  collapsible?: boolean;
  defaultOpen?: boolean;
  items: NavItem[];
};

type PlacedNavItem = { item: NavItem; ancestorKeys: string[] };

/** Every item with its ancestors' keys, outermost first; a parent stands before its children. */
export const flattenNavItems = (items: NavItem[], ancestorKeys: string[] = []): PlacedNavItem[] =>
  items.flatMap(item => [
    { item, ancestorKeys },
    ...flattenNavItems(item.children ?? [], [...ancestorKeys, item.key]),
  ]);

export const buildItemMap = (sections: NavSection[]): Map<string, NavItem> =>
  new Map(sections.flatMap(section => flattenNavItems(section.items)).map(({ item }) => [item.key, item]));
