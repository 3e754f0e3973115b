import { BrowserWindow } from './browserWindow.ts';

/** Only a page can reach the clipboard, so the application's first one copies the text. */
const copyText = (text: string) => {
  const fill = (event: ClipboardEvent) => {
    event.clipboardData?.setData('text/plain', text);
    event.preventDefault();
    event.stopImmediatePropagation();
  };
  addEventListener('copy', fill, { capture: true, once: true });
  document.execCommand('copy');
};

export const clipboard = {
  writeText: (text: string) => {
    const [window] = BrowserWindow.getAllWindows();
    window?.webContents.run(`(${copyText.toString()})(${JSON.stringify(text)})`);
  },
};
