import type { KeyboardEvent } from 'react';

/** The arrow keys, Home and End take the focus from item to item. */
export const walkItems = (event: KeyboardEvent<HTMLElement>, items: HTMLElement[]) => {
  const current = items.indexOf(document.activeElement as HTMLElement);
  const next = { ArrowDown: current + 1, ArrowUp: current - 1, Home: 0, End: -1 }[event.key];
  if (next === undefined) return;
  event.preventDefault();
  items.at(next % items.length)?.focus();
};
