import { render, screen } from '@testing-library/react';
import userEvent from '@testing-library/user-event';
import { useState } from 'react';
import { beforeAll, expect, test } from 'vitest';
import { loadOverlays } from '../controls/WithOverlays.tsx';
import { ToolbarSelectMenu } from './ToolbarSelectMenu.tsx';

const months = [
  { value: 'april', label: 'April' },
  { value: 'may', label: 'May' },
];

const MonthFilter = ({ initial, options = months }: { initial?: string; options?: typeof months }) => {
  const [value, setValue] = useState(initial);
  return (
    <ToolbarSelectMenu
      icon={null}
      placeholder="Month"
      value={value}
      options={options}
      onChange={setValue}
      clearLabel="Clear"
    />
  );
};

beforeAll(loadOverlays);

const openMenu = async () => {
  await userEvent.click(screen.getByRole('button'));
  return screen.findByRole('menu');
};

test('choosing the chosen option again takes the choice back', async () => {
  render(<MonthFilter />);
  await openMenu();
  await userEvent.click(screen.getByRole('menuitemcheckbox', { name: 'May' }));
  expect(screen.getByRole('button', { name: 'May' }).getAttribute('aria-expanded')).toBe('false');
  await openMenu();
  await userEvent.click(screen.getByRole('menuitemcheckbox', { name: 'May' }));
  expect(screen.getByRole('button', { name: 'Month' })).toBeDefined();
});

test('a value without an option can still be cleared', async () => {
  render(<MonthFilter initial="gone" options={[]} />);
  expect((await openMenu()).textContent).toBe('No optionsClear');
  await userEvent.click(screen.getByRole('menuitem', { name: 'Clear' }));
  await openMenu();
  expect(screen.queryByRole('menuitem', { name: 'Clear' })).toBeNull();
});

test('the keyboard opens the menu, moves in it, and is back at the trigger after Escape', async () => {
  render(<MonthFilter />);
  await userEvent.tab();
  await userEvent.keyboard('{Enter}');
  const april = await screen.findByRole('menuitemcheckbox', { name: 'April' });
  await expect.poll(() => document.activeElement).toBe(april);
  await userEvent.keyboard('{ArrowUp}');
  expect(document.activeElement?.textContent).toBe('May');
  await userEvent.keyboard('{ArrowDown}{Escape}');
  await expect.poll(() => document.activeElement).toBe(screen.getByRole('button', { name: 'Month' }));
});
