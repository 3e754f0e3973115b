import { useMemo, useState } from 'react';
import { clientsTexts } from '../../locales/enClients.ts';
import { toasts } from '../../notices/toasts.ts';
import {
  useClearEffectiveRateMutation,
  useGetEffectiveRatesQuery,
  useSetEffectiveRateMutation,
} from '../ratesApi.ts';
import { buildClientRateRows, type RateDrafts, unsavedRates } from './rateCardRows.ts';

const NO_DRAFTS: RateDrafts = new Map();

/** A client's prices while they are edited. What is typed stays until it is saved, whatever is loaded meanwhile. */
export const useClientRateCard = (clientId: string) => {
  const { data: rates, isError, refetch } = useGetEffectiveRatesQuery({ clientId });
  const [setRate] = useSetEffectiveRateMutation();
  const [clearRate] = useClearEffectiveRateMutation();
  const [drafts, setDrafts] = useState(NO_DRAFTS);
  const [isSaving, setIsSaving] = useState(false);
  const [hasSaved, setHasSaved] = useState(false);
  const rows = useMemo(() => rates && buildClientRateRows(rates, drafts), [rates, drafts]);
  const unsaved = useMemo(() => unsavedRates(rows ?? []), [rows]);

  const save = async () => {
    setIsSaving(true);
    let hasFailed = false;
    for (const { globalId: globalRateCardId, amount } of unsaved) {
      const { error } = await (amount === null
        ? clearRate({ globalRateCardId, clientId })
        : setRate({ globalRateCardId, clientId, amount }));
      if (error) {
        hasFailed = true;
        break;
      }
    }
    const { isError: isStale } = await refetch();
    setIsSaving(false);
    if (hasFailed) {
      toasts.error(clientsTexts.t('profile.rateCard.saveFailed'));
      return;
    }
    // Prices that were typed meanwhile are not part of it.
    if (!isStale) {
      setDrafts(now => new Map([...now].filter(([id, amount]) => drafts.get(id) !== amount)));
    }
    setHasSaved(true);
    toasts.success(clientsTexts.t('profile.rateCard.saved'));
  };

  return {
    rows,
    hasFailed: isError,
    reload: () => void refetch(),
    setClientRate: (globalId: string, amount: number | null) =>
      setDrafts(now => new Map(now).set(globalId, amount)),
    resetToBaseline: () =>
      setDrafts(new Map(rows?.map(({ globalId, baselineRate }) => [globalId, baselineRate]))),
    save: () => void save(),
    canSave: unsaved.length > 0,
    isSaving,
    hasSaved,
  };
};
