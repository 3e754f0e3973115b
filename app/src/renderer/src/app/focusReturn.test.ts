import { expect, test } from 'vitest';
import { startFocusReturn } from './focusReturn.ts';

startFocusReturn();

const add = (tag: 'button' | 'input') => document.body.appendChild(document.createElement(tag));

test.each([
  ['comes back with the outcome', () => {}, true],
  ['stays where the person went', () => add('input').focus(), false],
  ['stays away after another key', () => document.body.dispatchEvent(new KeyboardEvent('keydown')), false],
])('the focus of a control that was disabled for a while %s', async (_, goOn, isBack) => {
  const button = add('button');
  button.focus();
  // In a browser the one brings the other.
  button.addEventListener('blur', () => (button.disabled = true));
  button.blur();
  goOn();
  button.disabled = false;
  await Promise.resolve();
  expect(document.activeElement === button).toBe(isBack);
});
