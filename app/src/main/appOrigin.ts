import { isDevelopmentRun } from '../shared/buildSettings.ts';

export const APP_SCHEME = 'morvela';
export const APP_ORIGIN = 'morvela://app';

// The build tool names the address at which it serves the screens of a development run.
const developmentServer = isDevelopmentRun ? process.env.ELECTRON_RENDERER_URL : undefined;

export const screensAddress = developmentServer ?? `${APP_ORIGIN}/index.html`;

/** Whether an address is one of the application's own pages. */
export const isOwnAddress = (address = '') => {
  // Scheme and host are compared since `origin` is "null" for a scheme that is not the web's.
  const [page, own] = [URL.parse(address), new URL(screensAddress)];
  return page?.protocol === own.protocol && page.host === own.host;
};
