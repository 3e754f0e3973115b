import type { EffectiveRate } from '@morvela/contract/rates';

const CATEGORY_LABELS: Partial<Record<string, string>> = {
  GST: 'GST',
  TDS: 'TDS',
  INCOME_TAX: 'Income Tax',
  MCA: 'MCA / ROC',
  LABOUR: 'Labour',
  NOTICE: 'Notice',
  OTHER: 'Other',
};

/** Prices as they were typed, by entry of the scale. Null is an emptied field. */
export type RateDrafts = ReadonlyMap<string, number | null>;

/** What a client pays for each service of the scale, with the prices that are not saved yet. */
export const buildClientRateRows = (rates: EffectiveRate[], drafts: RateDrafts) =>
  rates.flatMap(rate => {
    const { globalRateCardId: globalId, clientAmount, category } = rate;
    if (globalId === null) return [];
    const baselineRate = rate.firmAmount ?? rate.globalAmount;
    const draft = drafts.get(globalId);
    const clientRate = draft === undefined ? rate.effectiveAmount : draft;
    return {
      ...rate,
      globalId,
      categoryLabel: category ? (CATEGORY_LABELS[category] ?? category) : 'Other',
      baselineRate,
      clientRate,
      isCustomised: clientRate !== null && clientRate !== baselineRate,
      hasOverride: clientAmount !== null,
    };
  });

export type ClientRateRow = ReturnType<typeof buildClientRateRows>[number];

/** What the client pays more than the others, on average over the services with a price of their own. */
export const averageDifference = (rows: ClientRateRow[]) => {
  const differences = rows.flatMap(({ isCustomised, clientRate, baselineRate }) =>
    isCustomised && clientRate !== null && baselineRate !== null ? [clientRate - baselineRate] : [],
  );
  return differences.length === 0 ? 0 : differences.reduce((a, b) => a + b, 0) / differences.length;
};

/** The rows that a save has to change; a null amount gives up the client's own price. */
export const unsavedRates = (rows: ClientRateRow[]) =>
  rows.flatMap(({ globalId, isCustomised, hasOverride, clientRate, clientAmount }) => {
    if (isCustomised) return clientRate === clientAmount ? [] : [{ globalId, amount: clientRate }];
    return hasOverride ? [{ globalId, amount: null }] : [];
  });
