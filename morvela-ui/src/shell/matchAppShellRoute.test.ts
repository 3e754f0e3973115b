import { expect, test } from 'vitest';
import { matchAppShellRoute } from './matchAppShellRoute.ts';
import type { NavSection } from './navItems.ts';

const sections: NavSection[] = [
  {
    key: 'main',
    items: [
      { key: 'home', label: 'Home', href: '/' },
      { key: 'tasks', label: 'Tasks', href: 'tasks/' },
      { key: 'board', label: 'Board', href: '/tasks/board' },
      { key: 'tasksAgain', label: 'Tasks again', href: '/tasks' },
    ],
  },
  {
    key: 'admin',
    items: [
      {
        key: 'office',
        label: 'Office',
        href: '/office',
        children: [{ key: 'billing', label: 'Billing', href: '/billing', matchPaths: ['/settings/billing'] }],
      },
    ],
  },
];

test.each([
  ['/', 'home', []],
  ['', 'home', []],
  ['/tasks', 'tasks', []],
  ['/tasks/7', 'tasks', []],
  ['/tasks/board/7', 'board', []],
  ['/tasks/?tab=2#top', 'tasks', []],
  ['/tasksx', undefined, []],
  ['/settings/billing/plans', 'billing', ['office']],
  ['/settings', undefined, []],
])('the path "%s" selects %s', (path, selectedKey, openKeys) => {
  const match = matchAppShellRoute(sections, path);
  expect(match).toMatchObject({ openKeys });
  expect(match.selectedKey).toBe(selectedKey);
  expect(match.activeItem?.key).toBe(selectedKey);
});
