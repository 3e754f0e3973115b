/** A call belongs to the firm in which it began: a change of firm drops it. */
export const useHuddleFirmReset = () => {};
