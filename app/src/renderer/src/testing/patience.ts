import { configure } from '@testing-library/dom';
import { afterAll } from 'vitest';

// What a person would wait for may take a busy machine more than the usual second.
configure({ asyncUtilTimeout: 10_000 });

// The imitated browser knows no idle time. What would be fetched ahead in it is fetched when it is needed.
globalThis.requestIdleCallback ??= () => 0;
globalThis.cancelIdleCallback ??= () => {};

declare const setImmediate: (run: () => void) => void;

// What React still has to do after the last test takes it a few turns of Node's loop, and needs the imitated browser.
afterAll(async () => {
  for (let turn = 0; turn < 20; turn++) await new Promise<void>(resolve => setImmediate(resolve));
});
