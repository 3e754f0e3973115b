/** For the log: a failed query's own message lists its values, which may be anything from a name to a secret. */
export const causeOf = <Given>(error: Given): Given | Error =>
  error instanceof Error && error.cause instanceof Error ? error.cause : error;
