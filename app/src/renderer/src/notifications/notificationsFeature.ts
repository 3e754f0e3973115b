import type { Feature } from '../Feature.ts';
import type { notificationsApi } from './notificationsApi.ts';

const apply = async (frame: unknown) => {
  const { applyNotificationFrame } = await import('./notificationFrames.ts');
  applyNotificationFrame(frame);
};

export const notificationsFeature = {
  // The settings say it themselves.
  ownErrors: ['updateNotificationPreferences'] satisfies (keyof typeof notificationsApi.endpoints)[],
  frames: {
    'notification-created': apply,
    'notification-read': apply,
    'notification-preferences': async told => (await import('./preferences.ts')).preferencesTold(told),
  },
} satisfies Feature;
