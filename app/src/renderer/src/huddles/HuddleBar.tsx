/** Where the running call will show. */
export const HuddleBar = () => null;
