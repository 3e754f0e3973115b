import { BrowserWindow, Notification, shell } from 'electron';
import { NOTIFICATION_CHANNELS, type DesktopNotificationPayload } from '../shared/hostChannels.ts';
import { answer, tell } from './ipc.ts';
import { bringToFront } from './windowControl.ts';

const MAX_LIVE = 50;
const MAX_ID = 64;
const MAX_TITLE = 120;
const MAX_BODY = 240;

/** The system's page where its user allows our notifications. */
const SETTINGS_URL: Partial<Record<NodeJS.Platform, string>> = {
  darwin: 'x-apple.systempreferences:com.apple.preference.notifications',
  win32: 'ms-settings:notifications',
};

// A notification that nobody holds is collected, and its click is lost. The oldest go first.
const live = new Set<Notification>();

export const parsePayload = (value: unknown): DesktopNotificationPayload | null => {
  if (typeof value !== 'object' || value === null) return null;
  const { id, title, body } = value as Record<string, unknown>;
  if (typeof id !== 'string' || !id || id.length > MAX_ID) return null;
  if (typeof title !== 'string' || !title.trim()) return null;
  const text = typeof body === 'string' && body ? { body: body.slice(0, MAX_BODY) } : {};
  return { id, title: title.slice(0, MAX_TITLE), ...text };
};

const showNotification = (window: Electron.BrowserWindow, { id, ...texts }: DesktopNotificationPayload) => {
  const notification = new Notification({ ...texts, silent: false });
  const forget = () => live.delete(notification);
  notification.on('click', () => {
    forget();
    if (window.isDestroyed()) return;
    bringToFront(window);
    tell(window.webContents, NOTIFICATION_CHANNELS.clicked, id);
  });
  notification.on('close', ({ reason }) => {
    // Windows then keeps it in its notification centre, where it can still be clicked.
    if (reason !== 'timedOut') forget();
  });
  notification.on('failed', forget);

  live.add(notification);
  const [oldest] = live;
  if (live.size > MAX_LIVE) live.delete(oldest!);
  notification.show();
};

export const registerNotificationIpc = () => {
  answer(NOTIFICATION_CHANNELS.show, (page, value) => {
    const payload = parsePayload(value);
    const window = BrowserWindow.fromWebContents(page);
    if (!payload || !window || !Notification.isSupported()) return false;
    showNotification(window, payload);
    return true;
  });
  answer(NOTIFICATION_CHANNELS.isSupported, () => Notification.isSupported());
  answer(NOTIFICATION_CHANNELS.openSettings, async () => {
    const address = SETTINGS_URL[process.platform];
    if (!address) return false;
    return shell.openExternal(address).then(
      () => true,
      () => false,
    );
  });
};
