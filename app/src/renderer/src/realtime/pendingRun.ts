/** Answers a function that lets `run` happen once, after a delay. Asking again meanwhile adds nothing. */
export const createPendingRun = (run: () => void, delayMs: () => number) => {
  let timer: ReturnType<typeof setTimeout> | undefined;
  return () => {
    timer ??= setTimeout(() => {
      timer = undefined;
      run();
    }, delayMs());
  };
};

const JITTER_MS = 3000;

/** Many people get the same frame in the same moment; their screens must not all ask the server at once. */
export const jitter = () => Math.random() * JITTER_MS;
