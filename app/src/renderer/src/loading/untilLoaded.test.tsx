import { act, cleanup, fireEvent, render } from '@testing-library/react';
import { Suspense } from 'react';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { fetchingFirst, startFetchingFirst } from './fetchingFirst.ts';
import { tryAgainForCode } from './lineForCode.ts';
import { lateScreen, screen } from './screen.tsx';

const pass = async (ms: number) => act(async () => vi.advanceTimersByTimeAsync(ms));
const lineIsDown = () =>
  vi.fn<() => Promise<() => string>>().mockRejectedValue(new TypeError('Failed to fetch'));
const hanging: typeof fetch = (_url, init) =>
  new Promise((_resolve, reject) => {
    init?.signal?.addEventListener('abort', () => reject(init.signal?.reason as Error));
  });

beforeEach(() => void vi.useFakeTimers());
afterEach(() => {
  cleanup();
  vi.useRealTimers();
  vi.unstubAllGlobals();
});

test('what can wait for its code is drawn once the line is back', async () => {
  const load = lineIsDown();
  const Answer = lateScreen(load);
  const { container } = render(<Answer meanwhile="As written" />);
  await pass(60_000);
  expect(container.textContent).toBe('As written');
  expect(load.mock.calls.length).toBeLessThan(8);

  load.mockResolvedValue(() => 'Drawn');
  await pass(30_000);
  expect(container.textContent).toBe('Drawn');
});

test('a screen that a lost line keeps away says so in its own place, and opens at the next try', async () => {
  const load = lineIsDown();
  const Invoices = screen(load);
  const { container, getByRole } = render(
    <Suspense>
      <Invoices />
    </Suspense>,
  );
  await pass(20_000);
  expect(container.textContent).toContain('The connection is slow or lost.');

  load.mockResolvedValue(() => 'Invoices');
  fireEvent.click(getByRole('button', { name: 'Try again' }));
  await pass(0);
  expect(container.textContent).toBe('Invoices');
});

test('once the page is drawn, nothing is imported before all of its files are there', async () => {
  startFetchingFirst();
  const fetchFile = vi.fn<typeof fetch>().mockImplementation(async () => new Response('code'));
  fetchFile.mockRejectedValueOnce(new TypeError('Failed to fetch'));
  vi.stubGlobal('fetch', fetchFile);
  const load = vi.fn<() => Promise<string>>().mockResolvedValue('code');
  const importCode = fetchingFirst(async run => run());
  const attempt = () => importCode(load, ['a.js', 'b.js'], 'https://morvela.example/assets/index.js');

  await expect(attempt()).rejects.toThrow('Failed to fetch');
  expect(load).not.toHaveBeenCalled();
  await expect(attempt()).resolves.toBe('code');
  expect(fetchFile.mock.calls.map(([url]) => url)).toEqual(
    ['a.js', 'b.js', 'a.js'].map(name => `https://morvela.example/assets/${name}`),
  );
});

test('code that hangs on a dead line comes over the next one, and nobody who waits for it is turned away', async () => {
  const fetchFile = vi.fn<typeof fetch>(async () => new Response('code')).mockImplementationOnce(hanging);
  vi.stubGlobal('fetch', fetchFile);
  const imported = fetchingFirst(async run => run())(
    async () => 'code',
    ['c.js'],
    'https://morvela.example/',
  );
  tryAgainForCode();
  await expect(imported).resolves.toBe('code');
});
