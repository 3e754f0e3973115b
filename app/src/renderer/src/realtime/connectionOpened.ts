import { createListeners } from './listeners.ts';

const listeners = createListeners();

/** Calls back whenever a socket has opened, the first one too. Answers the function that ends this. */
export const onConnectionOpened = listeners.add;
export const tellConnectionOpened = listeners.tell;
