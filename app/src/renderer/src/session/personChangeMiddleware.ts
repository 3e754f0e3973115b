import type { Middleware } from '@reduxjs/toolkit';
import { baseApi } from '../requests/baseApi.ts';
import { personChanged } from '../store/personChanged.ts';
import type { AuthState } from './authSlice.ts';

/** Rights and data belong to a person in a firm. */
export const personOf = ({ user }: AuthState) => (user ? `${user.id} ${user.activeFirmId}` : null);

/**
 * Nobody sees what belongs to someone else. Cached answers are keyed by what was asked and not by who asked, so
 * they go when a person leaves; filters, a running import and the like stay for the same person's return.
 */
export const personChangeMiddleware: Middleware<object, { auth: AuthState }> = store => {
  let person: string | null = null;
  let lastPerson: string | null = null;
  return next => action => {
    const result = next(action);
    const personNow = personOf(store.getState().auth);
    if (personNow === person) return result;
    const hasLeft = person !== null;
    person = personNow;
    if (hasLeft) store.dispatch(baseApi.util.resetApiState());
    if (personNow !== null && personNow !== lastPerson) {
      if (lastPerson !== null) store.dispatch(personChanged());
      lastPerson = personNow;
    }
    return result;
  };
};
