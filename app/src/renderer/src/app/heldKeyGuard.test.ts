import { expect, test, vi } from 'vitest';
import { startHeldKeyGuard } from './heldKeyGuard.ts';

startHeldKeyGuard();

test.each<[KeyboardEventInit, string, number]>([
  [{ key: 'r', ctrlKey: true }, 'div', 1],
  [{ key: 'Enter' }, 'button', 1],
  [{ key: 'Enter' }, 'textarea', 3],
  [{ key: 'ArrowDown' }, 'div', 3],
])('of three presses of a held key %j in a %s, %i arrive', (press, tag, arriving) => {
  const target = document.body.appendChild(document.createElement(tag));
  const onKey = vi.fn<() => void>();
  target.addEventListener('keydown', onKey);
  for (const repeat of [false, true, true]) {
    target.dispatchEvent(new KeyboardEvent('keydown', { ...press, repeat, bubbles: true }));
  }
  expect(onKey).toHaveBeenCalledTimes(arriving);
});
