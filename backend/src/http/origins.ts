import { settings } from '../settings.ts';

const APP_ORIGIN = 'morvela://app';
const LOOPBACK = /^http:\/\/(localhost|127\.0\.0\.1|\[::1\])(:\d+)?$/;

let ownOrigin = '';

export const setOwnOrigin = (origin: string) => {
  ownOrigin = origin;
};

/** The pages that may call the backend. A request without an origin does not come from a page. */
export const isAllowedOrigin = (origin: string | undefined) =>
  !origin ||
  origin === APP_ORIGIN ||
  origin === ownOrigin ||
  settings.allowedOrigins.includes(origin) ||
  (settings.isDevelopment && LOOPBACK.test(origin));
