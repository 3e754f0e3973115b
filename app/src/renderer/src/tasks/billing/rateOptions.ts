import type { EffectiveRate } from '@morvela/contract/rates';
import { formatCurrency } from '../../formatters/rupees.ts';
import { encodeRateKey } from './rateKeys.ts';

/** One service to choose, with its price. */
export type RateOption = Pick<EffectiveRate, 'effectiveAmount' | 'source'> & {
  value: string;
  /** What a search looks through. */
  label: string;
  title: string;
  meta: string;
};

type Titled = Pick<EffectiveRate, 'name' | 'section' | 'subsection'>;

export const formatRateTitle = ({ name, section, subsection }: Titled): string => {
  const place = [section, subsection].filter(Boolean).join(' · ');
  return place ? `${name} (${place})` : name;
};

/** Only what has a price can be billed. */
export const buildRateOptions = (
  rates: readonly EffectiveRate[],
  sourceLabel: (source: EffectiveRate['source']) => string,
): RateOption[] =>
  rates.flatMap(rate => {
    const { effectiveAmount, source } = rate;
    const value = encodeRateKey(rate);
    if (effectiveAmount == null || !value) return [];
    const title = formatRateTitle(rate);
    const meta = `${formatCurrency(effectiveAmount)} · ${sourceLabel(source)}`;
    return { value, label: `${title} · ${meta}`, title, meta, effectiveAmount, source };
  });
