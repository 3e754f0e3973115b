/** Saves a file the way the window saves every download. */
export const saveDownload = (file: Blob, name: string) => {
  const url = URL.createObjectURL(file);
  const link = document.createElement('a');
  link.href = url;
  link.download = name;
  try {
    document.body.append(link);
    link.click();
  } finally {
    link.remove();
    // The download has to find the address once more.
    setTimeout(() => URL.revokeObjectURL(url));
  }
};
