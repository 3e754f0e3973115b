import { configureStore, isPlain } from '@reduxjs/toolkit';
import { setupListeners } from '@reduxjs/toolkit/query';
import { assistantReducer } from '../assistant/assistantSlice.ts';
import { bulkImportReducer } from '../clients/bulkImportSlice.ts';
import { sentryMiddleware } from '../errorReports/sentryMiddleware.ts';
import { huddleSessionMiddleware } from '../session/huddleSessionMiddleware.ts';
import { authReducer } from '../session/authSlice.ts';
import { personChangeMiddleware } from '../session/personChangeMiddleware.ts';
import { baseApi } from '../requests/baseApi.ts';
import { errorToastMiddleware } from '../app/errorToastMiddleware.ts';
import { tableFiltersReducer } from '../widgets/tableFiltersSlice.ts';

export const store = configureStore({
  reducer: {
    api: baseApi.reducer,
    auth: authReducer,
    bulkImport: bulkImportReducer,
    assistant: assistantReducer,
    tableFilters: tableFiltersReducer,
  },
  middleware: getDefault =>
    // Downloads are answered with their file.
    getDefault({
      serializableCheck: { isSerializable: (value: unknown) => isPlain(value) || value instanceof Blob },
    }).concat(
      baseApi.middleware,
      errorToastMiddleware,
      sentryMiddleware,
      huddleSessionMiddleware,
      personChangeMiddleware,
    ),
});

export type RootState = ReturnType<typeof store.getState>;
export type AppDispatch = typeof store.dispatch;

// The focus alone. That the line is back shows in the socket, and then `catchUp` asks for everything anew.
setupListeners(store.dispatch, (dispatch, { onFocus }) => {
  const tell = () => {
    if (!document.hidden) dispatch(onFocus());
  };
  window.addEventListener('visibilitychange', tell);
  window.addEventListener('focus', tell);
  return () => {};
});
