/** Where the button that opens and closes the assistant's panel will stand. */
export const KiruTitleBarButton = () => null;
