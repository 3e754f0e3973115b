import { useCallback } from 'react';

/** For the `ref` of a picture, frame or player: it shows the file, which has an address for as long as that. */
export const useFileSource = (file: Blob | undefined) =>
  useCallback(
    (element: HTMLImageElement | HTMLIFrameElement | HTMLMediaElement | null) => {
      if (!file || !element) return undefined;
      const url = URL.createObjectURL(file);
      element.src = url;
      return () => URL.revokeObjectURL(url);
    },
    [file],
  );
