import { useCallback, useState } from 'react';
import type { ApiError } from '../app/apiErrors.ts';
import { baseApi } from '../app/baseApi.ts';
import type { AppDispatch, RootState } from '../app/store.ts';
import { useAppDispatch } from '../app/storeHooks.ts';
import { useToast } from '../app/useToast.ts';

/** Asks again for every answer that something on screen shows; says whether the server could be reached. */
const reloadShownData = () => async (dispatch: AppDispatch, getState: () => RootState) => {
  const cache = dispatch(baseApi.util.getMiddlewareState());
  const shown = Object.entries(getState().api.queries).filter(([key]) => cache?.getSubscriptionCount(key));
  await Promise.all(
    shown.map(([, entry]) =>
      // The endpoints belong to the features, so this client's own type names none of them.
      dispatch(
        baseApi.util.prefetch(entry?.endpointName as never, entry?.originalArgs as never, { force: true }),
      ),
    ),
  );
  const { queries } = getState().api;
  return shown.every(([key]) => (queries[key]?.error as ApiError | undefined)?.status !== 'FETCH_ERROR');
};

/** Reloads the data and never the page, so what the user has typed stays. */
export const useGlobalRefresh = () => {
  const dispatch = useAppDispatch();
  const toast = useToast();
  const [running, setRunning] = useState(0);

  const refresh = useCallback(async () => {
    setRunning(count => count + 1);
    const hasReachedServer = await dispatch(reloadShownData());
    setRunning(count => count - 1);
    if (!hasReachedServer) toast.error('Could not reach the server. Check your connection and try again.');
  }, [dispatch, toast]);

  return { refresh, isRefreshing: running > 0 };
};
