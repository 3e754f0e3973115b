import { formatMinutesAndSeconds, twoDigits } from '../../formatters/clock.ts';

/** "45m", "1h 05m" */
export const shortMinutes = (minutes: number) => {
  const whole = Math.max(0, Math.round(minutes));
  return whole < 60 ? `${whole}m` : `${Math.floor(whole / 60)}h ${twoDigits(whole % 60)}m`;
};

/** "04:59" until a moment, and never more than what is left of the allowance. */
export const countdown = (target: number, now: number, ceilingMs: number) =>
  formatMinutesAndSeconds(Math.floor(Math.max(0, Math.min(target - now, ceilingMs)) / 1000));
