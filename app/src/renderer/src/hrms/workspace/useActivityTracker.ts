import { useEffect } from 'react';
import { personOf } from '../../session/personChangeMiddleware.ts';
import { useAppSelector } from '../../store/storeHooks.ts';
import { startActivityPeriod } from './activityTracking.ts';

type Options = { enabled: boolean; idleThresholdSeconds: number };

/** Measures the user's activity while a view is shown. */
export const useActivityTracker = ({ enabled, idleThresholdSeconds }: Options) => {
  const person = useAppSelector(state => personOf(state.auth));
  useEffect(
    () => (enabled && person ? startActivityPeriod(person, idleThresholdSeconds) : undefined),
    [enabled, person, idleThresholdSeconds],
  );
};
