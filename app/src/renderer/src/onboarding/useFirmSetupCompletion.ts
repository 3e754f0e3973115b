import type { FirmProfileCompletion } from '@morvela/contract/firm';
import { useMemo } from 'react';
import { useGetFirmProfileCompletionQuery } from '../firm/firmsApi.ts';

const HIDDEN = {
  canView: false,
  isComplete: true,
  percentage: 100,
  completedCount: 0,
  totalCount: 0,
  missingFieldKeys: [] as string[],
  modules: [] as FirmProfileCompletion['modules'],
};

export type SetupCompletionSummary = typeof HIDDEN;

/** The server may say in several ways that nothing is left to do; any of them counts. */
const summarise = (record: FirmProfileCompletion): SetupCompletionSummary => {
  const { overallPercentage, completedActionsCount, totalActionsCount, modules } = record;
  const missing = modules.flatMap(module => module.actions).filter(action => !action.isCompleted);
  return {
    canView: true,
    isComplete:
      record.isComplete ||
      overallPercentage >= 100 ||
      (totalActionsCount > 0 && completedActionsCount >= totalActionsCount) ||
      missing.length === 0,
    percentage: overallPercentage,
    completedCount: completedActionsCount,
    totalCount: totalActionsCount,
    missingFieldKeys: missing.map(action => action.key),
    modules,
  };
};

export const useFirmSetupCompletion = (): SetupCompletionSummary => {
  const { data, isError } = useGetFirmProfileCompletionQuery();
  return useMemo(() => (data?.canView && !isError ? summarise(data) : HIDDEN), [data, isError]);
};
