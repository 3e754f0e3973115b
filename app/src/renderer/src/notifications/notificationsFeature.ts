import type { Feature } from '../Feature.ts';

const apply = async (frame: unknown) => {
  const { applyNotificationFrame } = await import('./notificationFrames.ts');
  applyNotificationFrame(frame);
};

export const notificationsFeature = {
  frames: { 'notification-created': apply, 'notification-read': apply },
} satisfies Feature;
