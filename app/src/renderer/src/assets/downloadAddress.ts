/** Saves what lies at an address. `fileName` is for browsers: the host takes the name that the backend gives. */
export const downloadAddress = (url: string, fileName: string) => {
  const download = window.api?.assets?.downloadFile;
  if (download) {
    void download(url);
    return;
  }
  const link = document.createElement('a');
  // Of another origin, the address would take the place of the application.
  Object.assign(link, { href: url, download: fileName, target: '_blank', rel: 'noopener noreferrer' });
  link.click();
};
