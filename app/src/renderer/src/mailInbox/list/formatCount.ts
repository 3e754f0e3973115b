const short = (count: number) => count.toFixed(1).replace('.0', '');

/** Like 999, 1.2k or 2M. */
export const formatCount = (count: number): string => {
  if (count >= 1_000_000) return `${short(count / 1_000_000)}M`;
  return count >= 1000 ? `${short(count / 1000)}k` : String(count);
};
