import { BrowserWindow } from 'electron';
import { answer } from './ipc.ts';

/** As high as the title bar of the screens, which lies beneath the system's window buttons. */
export const TITLE_BAR_HEIGHT = 48;
export const OVERLAY_COLOURS = { color: '#ffffff', symbolColor: '#4b5563' };
const DIMMED_OVERLAY_COLOURS = { color: '#8c8c8c', symbolColor: '#ffffff' };

export const registerTitleBarOverlayIpc = () => {
  answer('window:set-title-bar-overlay', (page, overlay) => {
    if (typeof overlay !== 'object' || overlay === null) throw new Error('Expected a record with "dimmed"');
    if (process.platform === 'darwin') return;
    const isDimmed = 'dimmed' in overlay && overlay.dimmed === true;
    const colours = isDimmed ? DIMMED_OVERLAY_COLOURS : OVERLAY_COLOURS;
    BrowserWindow.fromWebContents(page)?.setTitleBarOverlay(colours);
  });
};
