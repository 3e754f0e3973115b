/** Where a call that rings for the user will show. */
export const IncomingHuddleCall = () => null;
