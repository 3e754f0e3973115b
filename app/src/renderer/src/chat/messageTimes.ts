import dayjs from 'dayjs';
import { once } from '../formatters/once.ts';
import { inboxTexts } from '../locales/enInbox.ts';

const clock = once(() => new Intl.DateTimeFormat(undefined, { hour: '2-digit', minute: '2-digit' }));
const dayAndMonth = once(() => new Intl.DateTimeFormat(undefined, { day: '2-digit', month: 'short' }));
const wholeDay = once(
  () => new Intl.DateTimeFormat(undefined, { day: '2-digit', month: 'short', year: 'numeric' }),
);

export const clockTime = (instant: string) => clock().format(new Date(instant));

/** "Today" and "Yesterday", and nothing for an earlier day. */
const nameOfDay = (instant: string) => {
  const { t } = inboxTexts;
  const day = dayjs(instant).startOf('day');
  if (day.isSame(dayjs(), 'day')) return t('dm.today');
  return day.isSame(dayjs().subtract(1, 'day'), 'day') ? t('dm.yesterday') : undefined;
};

/** Above the first message of a day. */
export const dayLabel = (instant: string) => nameOfDay(instant) ?? wholeDay().format(new Date(instant));

/** In the list of threads. */
export const listTime = (instant: string) => {
  if (dayjs(instant).isSame(dayjs(), 'day')) return clockTime(instant);
  return nameOfDay(instant) ?? dayAndMonth().format(new Date(instant));
};
