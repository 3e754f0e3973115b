import { cleanup, createEvent, fireEvent, render, screen } from '@testing-library/react';
import { afterEach, expect, test, vi } from 'vitest';
import { MessageComposer } from './MessageComposer.tsx';

afterEach(cleanup);

const composer = (props: { hasContent?: boolean; isSending?: boolean; isAttaching?: boolean } = {}) => {
  const onSend = vi.fn<() => void>();
  const view = <MessageComposer value="Hello" hasContent onChange={() => {}} onSend={onSend} {...props} />;
  return { onSend, view };
};

/** Whether Enter also makes a new line. */
const pressEnter = (options: { shiftKey?: boolean; isComposing?: boolean } = {}) => {
  const box = screen.getByRole('textbox');
  const event = createEvent.keyDown(box, { key: 'Enter', ...options });
  Object.defineProperty(event, 'isComposing', { value: options.isComposing ?? false });
  return fireEvent(box, event);
};

test.each([
  { when: 'there is a text', sends: true, makesLine: false },
  { when: 'Shift is held', key: { shiftKey: true }, sends: false, makesLine: true },
  { when: 'an input method composes', key: { isComposing: true }, sends: false, makesLine: true },
  { when: 'there is nothing to send', props: { hasContent: false }, sends: false, makesLine: false },
  { when: 'a file is being attached', props: { isAttaching: true }, sends: false, makesLine: false },
])('Enter while $when sends: $sends, makes a line: $makesLine', ({ key, props, sends, makesLine }) => {
  const { onSend, view } = composer(props);
  render(view);
  expect(pressEnter(key)).toBe(makesLine);
  expect(onSend).toHaveBeenCalledTimes(sends ? 1 : 0);
});

test('the next message can be typed while one is on its way', async () => {
  const { rerender } = render(composer().view);
  fireEvent.click(screen.getByRole('button', { name: 'Send' }));
  rerender(composer({ isSending: true }).view);
  expect(document.activeElement).toBe(screen.getByRole('textbox'));
  expect(screen.getByRole('textbox')).toHaveProperty('disabled', false);
});
