/** Opens and closes the assistant's panel. */
export const KiruTitleBarButton = () => null;
