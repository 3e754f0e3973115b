import type { ComponentProps } from 'react';
import { todayDate } from '../formatters/dates.ts';
import { DayPicker } from './DayPicker.tsx';

/** Picks a day that is not over yet. */
export const FutureDatePicker = (props: Omit<ComponentProps<typeof DayPicker>, 'firstDay' | 'lastDay'>) => (
  <DayPicker {...props} firstDay={todayDate()} />
);
