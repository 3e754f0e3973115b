import { fireEvent, render, screen } from '@testing-library/react';
import { expect, test } from 'vitest';
import { startDoubleClickGuard } from './doubleClickGuard.ts';

const click = (name: string, detail: number) => fireEvent.click(screen.getByText(name), { detail });

test('a double click that opens another screen presses nothing there', () => {
  startDoubleClickGuard();
  const pressed: string[] = [];
  const button = (name: string, opens = '') => (
    <button
      type="button"
      onClick={() => {
        pressed.push(name);
        if (opens) location.hash = opens;
      }}
    >
      {name}
    </button>
  );
  render(
    <>
      {button('Back', '#/')}
      <main>
        {button('Next page', '#/tasks?page=2')}
        {button('Task', '#/tasks/1')}
        {button('Client')}
      </main>
    </>,
  );

  location.hash = '#/tasks';
  click('Next page', 1);
  click('Next page', 2);
  click('Task', 1);
  click('Client', 2);
  click('Client', 1);
  click('Back', 1);
  click('Back', 2);
  expect(pressed).toEqual(['Next page', 'Next page', 'Task', 'Client', 'Back', 'Back']);
});
