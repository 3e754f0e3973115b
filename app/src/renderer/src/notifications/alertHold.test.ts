import type { NotificationPreferences } from '@morvela/contract/notifications';
import { expect, test } from 'vitest';
import { isHeldOnDesktop } from './alertHold.ts';

const night: NotificationPreferences = {
  revision: 1,
  pausedUntil: null,
  quietStartMin: 22 * 60,
  quietEndMin: 7 * 60,
  timezone: 'Asia/Kolkata',
  desktopMuted: [],
  pushMuted: [],
  mandatoryTypes: [],
};

test.each<[string, Partial<NotificationPreferences>, string, boolean]>([
  ['at 22:00 in India', {}, '16:30', true],
  ['at 21:59 in India', {}, '16:29', false],
  ['at 06:59 in India', {}, '01:29', true],
  ['at 07:00 in India', {}, '01:30', false],
  ['within quiet hours of one day', { quietStartMin: 0, quietEndMin: 8 * 60 }, '01:30', true],
  ['where the hours are empty', { quietEndMin: 22 * 60 }, '16:30', false],
  ['where an hour is missing', { quietStartMin: null }, '16:30', false],
  ['in a zone that nobody knows, by UTC', { timezone: 'Asia/Atlantis' }, '23:00', true],
  ['during a pause', { pausedUntil: '2027-01-05T12:30:00.000Z' }, '12:29', true],
  ['after a pause', { pausedUntil: '2027-01-05T12:30:00.000Z' }, '12:30', false],
])('alerts %s (%j, %s UTC) are held: %s', (_when, changes, utc, isHeld) => {
  expect(isHeldOnDesktop({ ...night, ...changes }, new Date(`2027-01-05T${utc}:00Z`))).toBe(isHeld);
});

test('nothing is held before the preferences are known', () => {
  expect(isHeldOnDesktop(undefined, new Date())).toBe(false);
});
