import { act, cleanup, render } from '@testing-library/react';
import { Suspense } from 'react';
import { expect, test, vi } from 'vitest';
import { bareScreen } from './screen.tsx';
import { untilLoaded } from './untilLoaded.ts';

const pass = async (ms: number) => act(async () => vi.advanceTimersByTimeAsync(ms));

test('what can wait for its code is drawn once the line is back', async () => {
  vi.useFakeTimers();
  const load = vi.fn<() => Promise<() => string>>().mockRejectedValue(new TypeError('Failed to fetch'));
  const Answer = bareScreen(untilLoaded(load));
  const { container } = render(
    <Suspense fallback="As written">
      <Answer />
    </Suspense>,
  );
  await pass(60_000);
  expect(container.textContent).toBe('As written');
  expect(load.mock.calls.length).toBeLessThan(8);

  load.mockResolvedValue(() => 'Drawn');
  await pass(30_000);
  expect(container.textContent).toBe('Drawn');
  cleanup();
  vi.useRealTimers();
});
