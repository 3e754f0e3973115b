import { twoDigits } from '../../formatters/clock.ts';

/** A time of day in the parts in which it is picked. A part is empty until it is chosen. */
export type TimeParts = { hour: string; minute: string; meridiem: string };

const EMPTY: TimeParts = { hour: '', minute: '', meridiem: '' };

/** "18:30" is half past 6 PM. */
export const splitTime = (time: string): TimeParts => {
  const [, hour = '', minute = ''] = /^([01]\d|2[0-3]):([0-5]\d)$/.exec(time) ?? [];
  if (!hour) return EMPTY;
  return {
    hour: String(Number(hour) % 12 || 12),
    minute: String(Number(minute)),
    meridiem: Number(hour) < 12 ? 'AM' : 'PM',
  };
};

/** Nothing, as long as a part is missing. */
export const joinTime = ({ hour, minute, meridiem }: TimeParts) => {
  if (!hour || !minute || !meridiem) return '';
  const hours = (Number(hour) % 12) + (meridiem === 'PM' ? 12 : 0);
  return `${twoDigits(hours)}:${minute.padStart(2, '0')}`;
};
