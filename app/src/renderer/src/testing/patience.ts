import { configure } from '@testing-library/dom';

// What a person would wait for may take a busy machine more than the usual second.
configure({ asyncUtilTimeout: 10_000 });

// The imitated browser knows no idle time. What would be fetched ahead in it is fetched when it is needed.
globalThis.requestIdleCallback ??= () => 0;
globalThis.cancelIdleCallback ??= () => {};
