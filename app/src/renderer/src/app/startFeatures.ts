import { features } from '../features.ts';
import { onConnectionOpened } from '../realtime/connectionOpened.ts';
import { hearFrames } from '../realtime/frames.ts';
import { completeStore } from '../store/store.ts';
import { errorToastMiddleware } from './errorToastMiddleware.ts';

// What lies below the features learns here what they add. Imported before anything is drawn.
completeStore(Object.assign({}, ...features.map(({ slices }) => slices)), [
  errorToastMiddleware,
  ...features.flatMap(({ middleware = [] }) => middleware),
]);
hearFrames(features.flatMap(({ frames = [] }) => frames));
for (const { afterConnecting } of features) {
  if (afterConnecting) onConnectionOpened(() => void afterConnecting());
}
