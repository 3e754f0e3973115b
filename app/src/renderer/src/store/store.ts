import {
  combineReducers,
  configureStore,
  createDynamicMiddleware,
  isPlain,
  type Middleware,
  type Reducer,
} from '@reduxjs/toolkit';
import { setupListeners } from '@reduxjs/toolkit/query';
import { baseApi } from '../requests/baseApi.ts';

/** What the store holds. A feature that keeps a slice of its own adds it here from its own file. */
export interface RootState {
  api: ReturnType<typeof baseApi.reducer>;
}

export type Slices = { [Name in Exclude<keyof RootState, 'api'>]?: Reducer<RootState[Name]> };

const withSlices = (slices: Slices) =>
  combineReducers({ api: baseApi.reducer, ...slices }) as unknown as Reducer<RootState>;

const ofFeatures = createDynamicMiddleware();

export const store = configureStore({
  reducer: withSlices({}),
  middleware: getDefault =>
    // Downloads are answered with their file.
    getDefault({
      serializableCheck: { isSerializable: (value: unknown) => isPlain(value) || value instanceof Blob },
    }).concat(baseApi.middleware, ofFeatures.middleware),
});

export type AppDispatch = typeof store.dispatch;

// The focus alone. When the line is back, `catchUp` asks for everything anew.
setupListeners(store.dispatch, (dispatch, { onFocus }) => {
  const tell = () => {
    if (!document.hidden) dispatch(onFocus());
  };
  window.addEventListener('visibilitychange', tell);
  window.addEventListener('focus', tell);
  return () => {};
});

/** Once, before anything is drawn. */
export const completeStore = (slices: Slices, middleware: readonly Middleware[]) => {
  store.replaceReducer(withSlices(slices));
  ofFeatures.addMiddleware(...middleware);
};
