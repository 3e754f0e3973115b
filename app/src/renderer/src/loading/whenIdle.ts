/** Runs something once the page has nothing else to do. Comes back with the way to call it off. */
export const whenIdle = (run: () => void) => {
  const handle = requestIdleCallback(run, { timeout: 3000 });
  return () => cancelIdleCallback(handle);
};
