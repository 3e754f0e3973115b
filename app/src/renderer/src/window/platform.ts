/** The window's controls stand on the left on macOS and on the right elsewhere. */
export const IS_MAC = navigator.userAgent.includes('Mac');

/** The stylesheet keeps the window's controls free by this mark. */
export const markPlatform = (root: HTMLElement) => {
  root.dataset.platform = IS_MAC ? 'mac' : 'other';
};
