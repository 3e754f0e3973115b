/** People who want to hear of something. Adding one answers the function that removes it. */
export const createListeners = <Told extends unknown[]>() => {
  const listeners = new Set<(...told: Told) => void>();
  return {
    add: (listener: (...told: Told) => void) => {
      listeners.add(listener);
      return () => void listeners.delete(listener);
    },
    tell: (...told: Told) => {
      for (const listener of listeners) listener(...told);
    },
    isEmpty: () => listeners.size === 0,
  };
};
