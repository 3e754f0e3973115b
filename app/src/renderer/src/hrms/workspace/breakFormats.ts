const twoDigits = (value: number) => String(value).padStart(2, '0');

/** "45m", "1h 05m" */
export const shortMinutes = (minutes: number) => {
  const whole = Math.max(0, Math.round(minutes));
  return whole < 60 ? `${whole}m` : `${Math.floor(whole / 60)}h ${twoDigits(whole % 60)}m`;
};

/** "04:59" until a moment, and never more than what is left of the allowance. Minutes are not turned into hours. */
export const countdown = (target: number, now: number, ceilingMs: number) => {
  const seconds = Math.floor(Math.max(0, Math.min(target - now, ceilingMs)) / 1000);
  return `${twoDigits(Math.floor(seconds / 60))}:${twoDigits(seconds % 60)}`;
};
