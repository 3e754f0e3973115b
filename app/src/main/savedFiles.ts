import { writeFile } from 'node:fs/promises';
import { BrowserWindow, dialog, shell } from 'electron';
import { FS_CHANNELS } from '../shared/hostChannels.ts';
import { answer } from './ipc.ts';

const FILE_FILTERS = [
  { name: 'CSV Files', extensions: ['csv'] },
  { name: 'All Files', extensions: ['*'] },
];

export const registerFsIpc = () => {
  answer(FS_CHANNELS.saveFile, async (page, name, data) => {
    if (typeof name !== 'string' || !(data instanceof Uint8Array)) {
      throw new Error('saveFile: a file name and its bytes are required');
    }
    const window = BrowserWindow.fromWebContents(page);
    if (!window) return null;
    const options = { defaultPath: name, filters: FILE_FILTERS };
    const { canceled, filePath } = await dialog.showSaveDialog(window, options);
    if (canceled || !filePath) return null;
    try {
      await writeFile(filePath, data);
    } catch (error) {
      console.error('Failed to save file:', error);
      throw error;
    }
    return filePath;
  });
  answer(FS_CHANNELS.showItemInFolder, (_page, path) => {
    if (typeof path !== 'string' || !path) throw new Error('showItemInFolder: a path is required');
    shell.showItemInFolder(path);
  });
};
