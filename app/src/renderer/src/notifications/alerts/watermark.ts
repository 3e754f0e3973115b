const KEY = 'morvela.notifications.alertedThrough.';
const BEFORE_EVERYTHING = new Date(0).toISOString();

const timeOf = (instant: string | null) => (instant ? Date.parse(instant) : Number.NaN);

export const isLater = (one: string | null, other: string) => timeOf(one) > timeOf(other);

/**
 * Up to when this person's notifications of this firm count as told on this computer. It survives restarts, and never goes
 * back: whatever road a notification comes by, it is told once.
 */
export const watermarkOf = (scope: string) => {
  const read = () => {
    try {
      const kept = localStorage.getItem(KEY + scope);
      return Number.isNaN(timeOf(kept)) ? null : kept;
    } catch {
      return null;
    }
  };
  return {
    read,
    moveTo: (instant: string | null) => {
      const to = Number.isNaN(timeOf(instant)) ? BEFORE_EVERYTHING : instant!;
      const reached = read();
      if (reached && !isLater(to, reached)) return;
      try {
        localStorage.setItem(KEY + scope, to);
      } catch {
        // Then the next start begins with what is new by then.
      }
    },
  };
};
