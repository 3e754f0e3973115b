/** Shows a stored file in the host's viewer. Fails where there is no host, as in a plain browser. */
export const openInViewer = async (url: string): Promise<void> => {
  const openViewer = window.api?.assets?.openViewer;
  if (!openViewer) throw new Error('There is no host to view the file with');
  await openViewer(url);
};
