import type { EffectiveRate } from '@morvela/contract/rates';

type ServiceIds = { rateCardId?: string | null; globalRateCardId?: string | null };

/** The service that a form bills, as one text: the price that was agreed on, else the entry of the fee scale. */
export const encodeRateKey = ({ rateCardId, globalRateCardId }: ServiceIds): string | undefined => {
  if (rateCardId) return `rc:${rateCardId}`;
  return globalRateCardId ? `g:${globalRateCardId}` : undefined;
};

export const decodeRateKey = (key: string): { rateCardId?: string; globalRateCardId?: string } => {
  if (key.startsWith('rc:')) return { rateCardId: key.slice(3) };
  return key.startsWith('g:') ? { globalRateCardId: key.slice(2) } : {};
};

export const keyFromTask = (task: ServiceIds): string => encodeRateKey(task) ?? '';

export const findSelectedRate = (rates: readonly EffectiveRate[], key: string): EffectiveRate | undefined =>
  key ? rates.find(rate => encodeRateKey(rate) === key) : undefined;
