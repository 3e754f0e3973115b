import { expect, test, vi } from 'vitest';
import { powerMonitor } from './powerMonitor.ts';
import { systemEvents } from './systemPage.ts';

vi.mock(import('./systemPage.ts'), async original => ({
  ...(await original()),
  runInSystemPage: () => Promise.resolve(),
}));

test('the user is idle from a minute before the browser tells so, and back with the next input', () => {
  vi.useFakeTimers();
  const unlocked = vi.fn<() => void>();
  powerMonitor.on('unlock-screen', unlocked);
  expect(powerMonitor.getSystemIdleState(60)).toBe('unknown');

  for (const event of ['active', 'unlocked', 'idle', 'unlocked']) systemEvents.emit(event);
  vi.advanceTimersByTime(30_000);
  expect(powerMonitor.getSystemIdleTime()).toBe(90);
  expect([60, 600].map(seconds => powerMonitor.getSystemIdleState(seconds))).toEqual(['idle', 'active']);

  for (const event of ['idle', 'locked']) systemEvents.emit(event);
  expect(powerMonitor.getSystemIdleState(600)).toBe('locked');
  for (const event of ['active', 'unlocked']) systemEvents.emit(event);
  expect(powerMonitor.getSystemIdleTime()).toBe(0);
  expect(unlocked).toHaveBeenCalledOnce();
});
