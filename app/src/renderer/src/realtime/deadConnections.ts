import { screenSettings } from '../../../shared/buildSettings.ts';
import { baseApi } from '../requests/baseApi.ts';
import { store } from '../store/store.ts';

/** So many does a browser keep open to one server. */
const MOST_CONNECTIONS = 6;
const ANSWER_TIMEOUT_MS = 2000;

const knock = async () => {
  const signal = AbortSignal.timeout(ANSWER_TIMEOUT_MS);
  await fetch(`${screenSettings.backendUrl}/api/health`, { signal, cache: 'no-store' });
};

/**
 * When the socket's connection has died without a word, so have those that the browser keeps for its next requests:
 * each would hang for minutes. It closes one as soon as a request on it is given up.
 */
export const closeDeadConnections = async () => {
  for (const read of store.dispatch(baseApi.util.getRunningQueriesThunk())) read.abort();
  await Promise.allSettled(Array.from({ length: MOST_CONNECTIONS }, knock));
};
