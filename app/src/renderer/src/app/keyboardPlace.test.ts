import { expect, test } from 'vitest';
import { startKeyboardPlace } from './keyboardPlace.ts';

const screens = document.body.appendChild(document.createElement('div'));
startKeyboardPlace(screens);

const pressTab = () =>
  document.activeElement!.dispatchEvent(new KeyboardEvent('keydown', { key: 'Tab', bubbles: true }));

test.each<[string, string, () => void, string]>([
  ['what follows what is gone', 'b', () => {}, 'c'],
  ['what stood before the last one', 'c', () => {}, 'b'],
  ['the top, after the last control was left', 'c', pressTab, ''],
  ['where somebody clicks', 'b', () => document.body.dispatchEvent(new Event('pointerdown')), ''],
])('Tab goes on from %s', (_, focused, goOn, next) => {
  screens.innerHTML = ['a', 'b', 'c'].map(id => `<li id="${id}" tabindex="0"></li>`).join('');
  const control = document.getElementById(focused)!;
  control.focus();
  goOn();
  control.blur();
  control.remove();
  pressTab();
  expect(document.activeElement!.id).toBe(next);
});
