import type { ReactNode } from 'react';

/** Whether there is something to draw; callers often write `condition && node`. A 0 counts. */
export const isGiven = (node: ReactNode): boolean => node != null && node !== false && node !== '';
