/** A call that rings for the user. */
export const IncomingHuddleCall = () => null;
