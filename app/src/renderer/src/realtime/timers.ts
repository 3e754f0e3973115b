/** Both end with the state that began them, whose signal they get. */
export const after = (ms: number, left: AbortSignal, run: () => void) => {
  const timer = setTimeout(run, ms);
  left.addEventListener('abort', () => clearTimeout(timer));
};

export const every = (ms: number, left: AbortSignal, run: () => void) => {
  const timer = setInterval(run, ms);
  left.addEventListener('abort', () => clearInterval(timer));
};
