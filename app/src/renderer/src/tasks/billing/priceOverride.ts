import type { TFunction } from 'i18next';
import { z } from 'zod';

/** A price for one task alone, as it is typed. */
export type PriceOverrideValue = { enabled: boolean; amount: string; reason: string };

export const OVERRIDE_REASON_MAX = 500;

/** The fields that a form with a price override has. */
export const priceOverrideShape = {
  overrideEnabled: z.boolean(),
  overrideAmount: z.string(),
  overrideReason: z.string().max(OVERRIDE_REASON_MAX),
};

export const defaultPriceOverrideValues = { overrideEnabled: false, overrideAmount: '', overrideReason: '' };

/** Rupees with at most two decimals; nothing when the text is no price. */
export const parseOverrideAmount = (text: string): number | undefined => {
  if (!text.trim()) return undefined;
  const amount = Number(text);
  return Number.isFinite(amount) && amount >= 0 ? Math.round(amount * 100) / 100 : undefined;
};

export const resolveDisplayFee = (
  baseAmount: number | undefined,
  { enabled, amount }: Pick<PriceOverrideValue, 'enabled' | 'amount'>,
): number | undefined => (enabled ? parseOverrideAmount(amount) : undefined) ?? baseAmount;

type Priced = { isChargeable: boolean; overrideEnabled: boolean; overrideAmount: string };

export const validatePriceOverride = (
  { isChargeable, overrideEnabled, overrideAmount }: Priced,
  context: Pick<z.RefinementCtx, 'addIssue'>,
  t: TFunction<'taskTriage'>,
) => {
  if (!isChargeable || !overrideEnabled || parseOverrideAmount(overrideAmount) !== undefined) return;
  const message = t('priceOverride.amountInvalid', 'Enter a valid amount');
  context.addIssue({ code: 'custom', path: ['overrideAmount'], message });
};
