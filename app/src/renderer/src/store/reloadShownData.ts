import { type ApiError, extractBackendErrorMessage } from '../requests/apiErrors.ts';
import { baseApi } from '../requests/baseApi.ts';
import type { AppDispatch, RootState } from './store.ts';

type Entry = NonNullable<RootState['api']['queries'][string]>;
type Select = (args: unknown) => (state: RootState) => { requestId?: string };

/** A list that grows page by page keeps them in one entry, which remembers the last; what is new is on the first. */
const whatToAsk = (state: RootState, { endpointName, originalArgs, requestId }: Entry) => {
  if (typeof originalArgs !== 'object' || originalArgs === null) return originalArgs;
  const {
    page: _page,
    cursor: _cursor,
    pageToken: _pageToken,
    ...first
  } = originalArgs as Record<string, unknown>;
  const { select } = (baseApi.endpoints as Record<string, { select: Select }>)[endpointName ?? '']!;
  return select(first)(state).requestId === requestId ? first : originalArgs;
};

/** A gateway may answer for a server that is away; it has nothing to say that the application knows. */
const isUnreachable = (error?: ApiError) =>
  error !== undefined &&
  (typeof error.status === 'string' || error.status >= 500) &&
  extractBackendErrorMessage(error) === undefined;

/** Asks again for every answer that something on screen shows. Says whether the server could be reached. */
export const reloadShownData = () => async (dispatch: AppDispatch, getState: () => RootState) => {
  const state = getState();
  const cache = dispatch(baseApi.util.getMiddlewareState());
  const keys = Object.keys(state.api.queries).filter(key => cache?.getSubscriptionCount(key));
  await Promise.all(
    keys.map(key => {
      const entry = state.api.queries[key]!;
      // The endpoints belong to the features, so the client's own type names none of them.
      const [name, args] = [entry.endpointName, whatToAsk(state, entry)] as [never, never];
      return dispatch(baseApi.util.prefetch(name, args, { force: true }));
    }),
  );
  const { queries } = getState().api;
  return keys.every(key => !isUnreachable(queries[key]?.error as ApiError | undefined));
};
