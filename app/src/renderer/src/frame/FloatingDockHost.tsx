/** The column at the bottom right in which long work shows its progress. */
export const FloatingDockHost = () => null;
