/** The running call. */
export const HuddleBar = () => null;
