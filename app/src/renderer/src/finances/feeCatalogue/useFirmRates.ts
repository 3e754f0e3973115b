import type { EffectiveRate } from '@morvela/contract/rates';
import { useMemo, useState } from 'react';
import {
  useClearEffectiveRateMutation,
  useGetEffectiveRatesQuery,
  useSetEffectiveRateMutation,
} from '../ratesApi.ts';

export type FirmRateRow = EffectiveRate & { globalId: string };

/** Prices as they were typed, by entry of the scale. Null is an emptied field. */
type RateDrafts = ReadonlyMap<string, number | null>;

const NO_DRAFTS: RateDrafts = new Map();

/** The firm's own prices while they are edited. Each is saved by itself. */
export const useFirmRates = () => {
  const { data: rates, isError, refetch } = useGetEffectiveRatesQuery();
  const [setRate] = useSetEffectiveRateMutation();
  const [clearRate] = useClearEffectiveRateMutation();
  const [drafts, setDrafts] = useState(NO_DRAFTS);
  const [pendingId, setPendingId] = useState<string>();
  const [hasFailed, setHasFailed] = useState(false);
  const rows = useMemo(
    () => rates?.flatMap(rate => (rate.globalRateCardId ? { ...rate, globalId: rate.globalRateCardId } : [])),
    [rates],
  );

  /** Without an amount, the recommended fee applies again. */
  const commitRate = async (globalRateCardId: string, amount: number | null) => {
    setHasFailed(false);
    setPendingId(globalRateCardId);
    const { error } = await (amount === null
      ? clearRate({ globalRateCardId })
      : setRate({ globalRateCardId, amount }));
    if (error) setHasFailed(true);
    // The row shows its draft until the new price is there. What was typed meanwhile is not saved yet.
    else if (!(await refetch()).isError) {
      setDrafts(now => {
        const typed = now.get(globalRateCardId);
        return typed === undefined || typed === amount
          ? new Map([...now].filter(([id]) => id !== globalRateCardId))
          : now;
      });
    }
    setPendingId(now => (now === globalRateCardId ? undefined : now));
  };

  return {
    rows,
    couldNotLoad: isError,
    reload: () => void refetch(),
    pendingId,
    hasFailed,
    shownAmount: ({ globalId, firmAmount }: FirmRateRow) => {
      const draft = drafts.get(globalId);
      return draft === undefined ? firmAmount : draft;
    },
    setDraft: (globalId: string, amount: number | null) =>
      setDrafts(now => new Map(now).set(globalId, amount)),
    commitRate: (globalId: string, amount: number | null) => void commitRate(globalId, amount),
  };
};
