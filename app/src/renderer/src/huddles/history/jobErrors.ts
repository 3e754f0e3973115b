import type { HuddleJobError } from '@morvela/contract/huddles';

const MESSAGE_KEY = {
  TOO_LONG: 'jobTooLong',
  NO_AUDIO: 'jobNoAudio',
  NO_SPEECH: 'jobNoSpeech',
  SERVICE_UNAVAILABLE: 'jobUnavailable',
  FAILED: null,
} as const satisfies Record<HuddleJobError, string | null>;

type JobError = HuddleJobError | null;

/** The key of the text about a transcript or summary that failed. */
export const jobErrorKey = <Fallback extends string>(code: JobError, fallback: Fallback) =>
  (code && MESSAGE_KEY[code]) ?? fallback;

export const canRetryJob = (code: JobError) =>
  code === null || ['SERVICE_UNAVAILABLE', 'FAILED'].includes(code);
