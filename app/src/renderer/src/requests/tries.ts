import type { FetchArgs } from '@reduxjs/toolkit/query/react';
import type { ApiError } from './apiErrors.ts';

/** The second click of a double click may come after the first one's answer. */
const DOUBLE_CLICK_MS = 1000;

const unanswered = new Map<string, string>();

/**
 * Another try to send the same bears the same id until there is an answer. So the backend knows a double click, or a try
 * after a lost answer, from somebody who wants a second one.
 */
export const idOfTry = ({ url, body }: FetchArgs) => {
  const content = JSON.stringify([url, body]);
  const id = unanswered.get(content) ?? crypto.randomUUID();
  unanswered.set(content, id);
  const heard = (error: ApiError | undefined) => {
    // A gateway that gives up doesn't know what the backend did.
    const isAnswered = !error || (typeof error.status === 'number' && error.status < 500);
    if (isAnswered) setTimeout(() => unanswered.delete(content), DOUBLE_CLICK_MS);
  };
  return { id, heard };
};
