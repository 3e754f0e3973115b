import { afterAll, vi } from 'vitest';

// The imitated browser knows no idle time. What would be fetched ahead in it is fetched when it is needed.
globalThis.requestIdleCallback ??= () => 0;
globalThis.cancelIdleCallback ??= () => {};

// Kept from before a test stops the clock.
const startTimer = setTimeout;

// Code that a last click or toast asked for has to arrive while its test file is still there, and to be drawn.
afterAll(async () => {
  await vi.dynamicImportSettled();
  await new Promise(done => startTimer(done, 20));
});

// Stands in the page from the first moment. Tests of the host have no page.
globalThis.document?.body.insertAdjacentHTML('beforeend', '<main id="splash"></main>');
