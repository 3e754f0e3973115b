import { useCallback, useState } from 'react';
import { useAppDispatch } from '../store/storeHooks.ts';
import { useToast } from '../notices/useToast.ts';
import { reloadShownData } from '../store/reloadShownData.ts';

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
