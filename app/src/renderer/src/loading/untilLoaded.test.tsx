import { act, cleanup, render } from '@testing-library/react';
import { expect, test, vi } from 'vitest';
import { lateScreen } from './screen.tsx';

const pass = async (ms: number) => act(async () => vi.advanceTimersByTimeAsync(ms));

test('what can wait for its code is drawn once the line is back', async () => {
  vi.useFakeTimers();
  const load = vi.fn<() => Promise<() => string>>().mockRejectedValue(new TypeError('Failed to fetch'));
  const Answer = lateScreen(load);
  const { container } = render(<Answer meanwhile="As written" />);
  await pass(60_000);
  expect(container.textContent).toBe('As written');
  expect(load.mock.calls.length).toBeLessThan(8);

  load.mockResolvedValue(() => 'Drawn');
  await pass(30_000);
  expect(container.textContent).toBe('Drawn');
  cleanup();
  vi.useRealTimers();
});
