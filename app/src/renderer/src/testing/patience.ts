import { configure } from '@testing-library/dom';
import { afterAll, vi } from 'vitest';

// What a person would wait for may take a busy machine more than the usual second.
configure({ asyncUtilTimeout: 10_000 });

// The imitated browser knows no idle time. What would be fetched ahead in it is fetched when it is needed.
globalThis.requestIdleCallback ??= () => 0;
globalThis.cancelIdleCallback ??= () => {};

// Code that a last click or toast asked for has to arrive while its test file is still there.
afterAll(() => vi.dynamicImportSettled());

// Stands in the page from the first moment. Tests of the host have no page.
globalThis.document?.body.insertAdjacentHTML('beforeend', '<main id="splash"></main>');
