import type { WebContents } from 'electron';

/** Ctrl or Cmd+R refreshes the data of the screens; the menu would reload the page. */
export const keepRefreshForPage = (page: WebContents) => {
  page.on('before-input-event', (_event, { code, control, meta }) => {
    page.setIgnoreMenuShortcuts(code === 'KeyR' && (control || meta));
  });
};
