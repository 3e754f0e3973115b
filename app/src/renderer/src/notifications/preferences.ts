import type { NotificationPreferences, NotificationPreferencesBody } from '@morvela/contract/notifications';
import { store } from '../store/store.ts';
import { notificationsApi } from './notificationsApi.ts';

const { getNotificationPreferences, updateNotificationPreferences } = notificationsApi.endpoints;

/** Changes that show already: those on their way, and those that go with the next save. */
let sent: NotificationPreferencesBody = {};
let waiting: NotificationPreferencesBody = {};
/** While something is saved: what the backend keeps, as far as it is known. */
let stored: NotificationPreferences | undefined;

const shown = () => getNotificationPreferences.select()(store.getState()).data;

const show = (preferences: NotificationPreferences) =>
  store.dispatch(
    notificationsApi.util.updateQueryData('getNotificationPreferences', undefined, () => ({
      ...preferences,
      ...sent,
      ...waiting,
    })),
  );

/** Answers and frames may overtake each other; the later record counts. */
export const preferencesTold = (told: NotificationPreferences) => {
  const known = stored ?? shown();
  if (!known || told.revision < known.revision) return;
  if (stored) stored = told;
  show(told);
};

/**
 * Shows a change at once and saves it. One save goes after the other, or quick clicks could be stored in the wrong order;
 * what is changed meanwhile goes together. Answers why it could not be saved.
 */
export const changePreferences = async (change: NotificationPreferencesBody): Promise<unknown> => {
  const before = stored ?? shown();
  if (!before) return undefined;
  waiting = { ...waiting, ...change };
  show(before);
  if (stored) return undefined;

  stored = before;
  let failure: unknown;
  while (Object.keys(waiting).length > 0) {
    [sent, waiting] = [waiting, {}];
    const { data, error } = await store.dispatch(updateNotificationPreferences.initiate(sent));
    sent = {};
    if (data) preferencesTold(data);
    else show(stored);
    failure ??= error;
  }
  stored = undefined;
  return failure;
};
