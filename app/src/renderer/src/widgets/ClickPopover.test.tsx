import { render, screen, waitFor } from '@testing-library/react';
import userEvent from '@testing-library/user-event';
import { expect, test } from 'vitest';
import { ClickPopover } from './ClickPopover.tsx';

const focused = () => document.activeElement?.textContent;

test('the keyboard goes into an opened panel, and back to its button', async () => {
  const content = ['First', 'Last'].map(name => <button key={name}>{name}</button>);
  render(
    <ClickPopover content={content}>
      <button>More</button>
    </ClickPopover>,
  );
  await userEvent.tab();
  for (const leaving of ['{Escape}', '{Tab}{Tab}']) {
    await userEvent.keyboard('{Enter}');
    await waitFor(() => expect(focused()).toBe('First'));
    await userEvent.keyboard(leaving);
    expect(focused()).toBe('More');
    await waitFor(() => expect(screen.queryByRole('button', { name: 'First' })).toBeNull());
  }
});
