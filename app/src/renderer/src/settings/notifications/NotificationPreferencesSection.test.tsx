import { fakeBackend, refuse, type SentRequest } from '../../testing/fakeBackend.ts';
import type { NotificationPreferences } from '@morvela/contract/notifications';
import { act, cleanup, render, screen, waitFor } from '@testing-library/react';
import userEvent from '@testing-library/user-event';
import { Provider } from 'react-redux';
import { afterEach, expect, test } from 'vitest';
import { baseApi } from '../../requests/baseApi.ts';
import { store } from '../../store/store.ts';
import { receive } from '../../testing/frames.ts';
import { formatPauseEnd, type PauseChoice, pauseEnd } from './doNotDisturb.ts';
import { NotificationPreferencesSection } from './NotificationPreferencesSection.tsx';

afterEach(() => {
  cleanup();
  store.dispatch(baseApi.util.resetApiState());
});

/** Answers as the backend does, once the test lets it. */
const open = async (change: Partial<NotificationPreferences> = {}) => {
  let stored: NotificationPreferences = {
    revision: 1,
    pausedUntil: null,
    quietStartMin: null,
    quietEndMin: null,
    timezone: 'Asia/Kolkata',
    desktopMuted: [],
    pushMuted: [],
    mandatoryTypes: [],
    ...change,
  };
  const saves: { body: unknown; answer: (isRefused?: boolean) => void }[] = [];
  fakeBackend({
    'GET /notifications/preferences': () => stored,
    'PUT /notifications/preferences': async ({ body }: SentRequest) => {
      const isRefused = await new Promise<boolean>(resolve => {
        saves.push({ body, answer: (refused = false) => resolve(refused) });
      });
      if (isRefused) return refuse(500);
      stored = { ...stored, ...(body as object), revision: stored.revision + 1 };
      return stored;
    },
  });
  render(
    <Provider store={store}>
      <NotificationPreferencesSection />
    </Provider>,
  );
  await screen.findByRole('table');
  const nextSave = (number: number) => waitFor(() => saves[number] ?? Promise.reject(new Error('No save')));
  return { saves, nextSave, stored: () => stored };
};

const box = (name: string) => screen.getByRole<HTMLInputElement>('checkbox', { name });

test('quick clicks all count, whatever is told of meanwhile', async () => {
  const { saves, nextSave, stored } = await open({ desktopMuted: ['ROLE'] });
  for (const name of ['Tasks', 'Forum', 'Leave']) await userEvent.click(box(`${name}, Desktop`));
  expect(saves).toHaveLength(1);
  await receive({ type: 'notification-preferences', data: { ...stored(), revision: 2 } });
  expect(box('Leave, Desktop').checked).toBe(false);
  saves[0]?.answer();
  (await nextSave(1)).answer();
  await waitFor(() => expect(stored().desktopMuted).toEqual(['ROLE', 'TASK', 'FORUM', 'LEAVE']));
  expect(box('All Desktop notifications').indeterminate).toBe(true);

  await userEvent.click(box('All Desktop notifications'));
  (await nextSave(2)).answer();
  await waitFor(() => expect(stored().desktopMuted).toEqual(['ROLE']));
});

test('a save that fails shows what holds, and another window’s change shows at once', async () => {
  const { nextSave, stored } = await open();
  await userEvent.click(box('Tasks, Phone'));
  (await nextSave(0)).answer(true);
  await waitFor(() => expect(box('Tasks, Phone').checked).toBe(true));

  const told = { ...stored(), revision: 7, quietStartMin: 1380, quietEndMin: 420 };
  await act(() => receive({ type: 'notification-preferences', data: told }));
  expect(screen.getByRole('button', { name: /Quiet hours start: 11:00/ })).toBeDefined();
  await act(() => receive({ type: 'notification-preferences', data: { ...stored(), revision: 6 } }));
  expect(screen.getByRole('switch', { name: 'Quiet hours' }).getAttribute('aria-checked')).toBe('true');
});

test.each<[PauseChoice, string, string, string]>([
  ['tomorrow', '2027-01-04T23:50', '2027-01-05T08:00', 'Tue 8:00 AM'],
  ['4h', '2027-01-04T14:10', '2027-01-04T18:10', '6:10 PM'],
  ['30m', '2027-01-31T23:45', '2027-02-01T00:15', 'Mon 12:15 AM'],
])('a pause of %s from %s ends at %s, shown as %s', (choice, now, end, shown) => {
  const until = pauseEnd(choice, new Date(now));
  expect(until).toEqual(new Date(end));
  expect(formatPauseEnd(until, new Date(now), 'en').replaceAll(/\s/g, ' ')).toBe(shown);
});
