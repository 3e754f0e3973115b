import { features } from '../features.ts';
import { keepForDrafts, savedInputMiddleware } from '../forms/unsavedInputTracking.ts';
import { onConnectionOpened } from '../realtime/connectionOpened.ts';
import { hearFrames } from '../realtime/frames.ts';
import { sendRequestsWith } from '../requests/baseApi.ts';
import { baseQueryWithReauth } from '../session/baseQueryWithReauth.ts';
import { runBeforeLogout } from '../session/useLogout.ts';
import { completeStore, store } from '../store/store.ts';
import { errorToastMiddleware } from './errorToastMiddleware.ts';

// What lies below the features learns here what they add. Imported before anything is drawn.
sendRequestsWith(baseQueryWithReauth);
completeStore(Object.assign({}, ...features.map(({ slices }) => slices)), [
  errorToastMiddleware,
  savedInputMiddleware,
  ...features.flatMap(({ middleware = [] }) => middleware),
]);
keepForDrafts(() => features.some(({ hasDrafts }) => hasDrafts?.(store.getState())));
hearFrames(features.flatMap(({ frames = [] }) => frames));
for (const { afterConnecting, beforeLogout } of features) {
  if (afterConnecting) onConnectionOpened(() => void afterConnecting());
  if (beforeLogout) runBeforeLogout(beforeLogout);
}
