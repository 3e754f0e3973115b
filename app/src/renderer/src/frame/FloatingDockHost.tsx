/** The column at the bottom right in which long work will show its progress. */
export const FloatingDockHost = () => null;
