import { settings } from '../settings.ts';

// The second is the first as a browser names it, which knows no schemes but its own.
const APP_ORIGINS = new Set(['morvela://app', 'https://app.morvela.localhost']);
const LOOPBACK = /^http:\/\/(localhost|127\.0\.0\.1|\[::1\])(:\d+)?$/;

let address = '';

/** Where the backend is reached, such as http://127.0.0.1:47100: for links in mails and addresses of files. */
export const ownAddress = () => address;

export const setOwnAddress = (reachedAt: string) => {
  address = reachedAt;
};

/** The pages that may call the backend. A request without an origin does not come from a page. */
export const isAllowedOrigin = (origin: string | undefined) =>
  !origin ||
  APP_ORIGINS.has(origin) ||
  withoutName(origin) === address ||
  settings.allowedOrigins.includes(origin) ||
  (settings.isDevelopment && LOOPBACK.test(origin));

/** People type "localhost" where our own address has the number. */
const withoutName = (origin: string) => origin.replace(/^http:\/\/localhost(?=:|$)/, 'http://127.0.0.1');
