import { Menu, type BrowserWindow, type ContextMenuParams, type MenuItemConstructorOptions } from 'electron';

export const contextMenuEntries = ({
  isEditable,
  selectionText,
}: Pick<ContextMenuParams, 'isEditable' | 'selectionText'>): MenuItemConstructorOptions[] => {
  const separator = { type: 'separator' } as const;
  if (isEditable) {
    return [
      { role: 'undo' },
      { role: 'redo' },
      separator,
      { role: 'cut' },
      { role: 'copy' },
      { role: 'paste' },
      separator,
      { role: 'selectAll' },
    ];
  }
  return selectionText.trim() ? [{ role: 'copy' }, separator, { role: 'selectAll' }] : [];
};

export const addContextMenu = (window: BrowserWindow) => {
  window.webContents.on('context-menu', (_event, params) => {
    const entries = contextMenuEntries(params);
    if (entries.length > 0) Menu.buildFromTemplate(entries).popup({ window });
  });
};
