import { sharedState } from '../shared/sharedState.ts';

/**
 * Counts what somebody does too often, whichever process they reach. A window starts with the first attempt and ends by
 * itself. Every counter has a name of its own.
 */
export const countAttempts = (name: string, limit: number, windowMs: number) => {
  const keyOf = (key: string) => `attempts:${name}:${key}`;
  return {
    /** Counts one more, before what it is for is tried: a thousand at once are a thousand. False if it is one too many. */
    allow: async (key: string) => (await sharedState.count(keyOf(key), 1, windowMs)) <= limit,
    takeBack: (key: string) => sharedState.count(keyOf(key), -1, windowMs),
    forget: (key: string) => sharedState.take(keyOf(key)),
  };
};
