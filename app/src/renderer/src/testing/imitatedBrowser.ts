import { afterAll, vi } from 'vitest';

// The imitated browser knows no idle time. What would be fetched ahead in it is fetched when it is needed.
globalThis.requestIdleCallback ??= () => 0;
globalThis.cancelIdleCallback ??= () => {};

// Code that a last click or toast asked for has to arrive while its test file is still there.
afterAll(() => vi.dynamicImportSettled());

// Stands in the page from the first moment. Tests of the host have no page.
globalThis.document?.body.insertAdjacentHTML('beforeend', '<main id="splash"></main>');
