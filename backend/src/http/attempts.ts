const KEYS_BEFORE_CLEANING = 10_000;

/** Counts what somebody does too often. A window starts with the first attempt and ends by itself. */
export const countAttempts = (limit: number, windowMs: number) => {
  const windows = new Map<string, { count: number; endsAt: number }>();

  const current = (key: string) => {
    const window = windows.get(key);
    return window && window.endsAt > Date.now() ? window : undefined;
  };

  return {
    isExhausted: (key: string) => (current(key)?.count ?? 0) >= limit,
    add: (key: string) => {
      const window = current(key);
      if (window) {
        window.count += 1;
        return;
      }
      if (windows.size >= KEYS_BEFORE_CLEANING)
        for (const [old, { endsAt }] of windows) if (endsAt <= Date.now()) windows.delete(old);
      windows.set(key, { count: 1, endsAt: Date.now() + windowMs });
    },
    takeBack: (key: string) => {
      const window = current(key);
      if (window) window.count -= 1;
    },
    forget: (key: string) => void windows.delete(key),
  };
};
