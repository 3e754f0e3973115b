import { useEffect, useRef } from 'react';
import { useAppSelector } from '../store/storeHooks.ts';
import { resetHuddlesForFirmSwitch } from './resetHuddles.ts';

/** A call belongs to the firm in which it began: a change of firm drops it. */
export const useHuddleFirmReset = () => {
  const firmId = useAppSelector(state => state.auth.user?.activeFirmId ?? null);
  const lastFirmId = useRef(firmId);
  useEffect(() => {
    if (lastFirmId.current && lastFirmId.current !== firmId) void resetHuddlesForFirmSwitch();
    lastFirmId.current = firmId;
  }, [firmId]);
};
