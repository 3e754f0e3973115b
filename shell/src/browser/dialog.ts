export const dialog = {
  showSaveDialog: () => Promise.resolve({ canceled: true, filePath: '' }),
};
