import { createListeners } from './listeners.ts';

const listeners = createListeners();

/** Calls back when the socket is gone, and with it what was still to come. Answers the function that ends this. */
export const onConnectionLost = listeners.add;
export const tellConnectionLost = listeners.tell;
