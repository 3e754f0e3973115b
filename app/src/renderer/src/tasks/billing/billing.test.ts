import type { EffectiveRate } from '@morvela/contract/rates';
import { expect, test } from 'vitest';
import { parseOverrideAmount, resolveDisplayFee } from './priceOverride.ts';
import { decodeRateKey, findSelectedRate, keyFromTask } from './rateKeys.ts';
import { buildRateOptions, formatRateTitle } from './rateOptions.ts';

const rate = (more: Partial<EffectiveRate>) =>
  ({ name: 'Audit', source: 'GLOBAL', effectiveAmount: 150_000, ...more }) as EffectiveRate;

test('a price that was agreed on stands before the entry of the scale, and only what has a price is offered', () => {
  const agreed = rate({ rateCardId: 'card', globalRateCardId: 'entry', section: 'Tax', source: 'CLIENT' });
  const rates = [agreed, rate({ globalRateCardId: 'other' }), rate({ globalRateCardId: null })];
  const unpriced = rate({ globalRateCardId: 'hours', source: 'UNSET', effectiveAmount: null });
  const options = buildRateOptions([...rates, unpriced], source => source.toLowerCase());
  expect(options.map(({ value, label }) => [value, label])).toEqual([
    ['rc:card', 'Audit (Tax) · ₹1,50,000 · client'],
    ['g:other', 'Audit · ₹1,50,000 · global'],
  ]);
  expect(findSelectedRate(rates, 'rc:card')).toBe(agreed);
  expect(findSelectedRate(rates, 'g:entry')).toBeUndefined();
  expect(findSelectedRate(rates, '')).toBeUndefined();
});

test.each([
  ['rc:a', { rateCardId: 'a' }],
  ['g:b', { globalRateCardId: 'b' }],
  ['', {}],
])('the key %j names %j, and back', (key, ids) => {
  expect(decodeRateKey(key)).toEqual(ids);
  expect(keyFromTask(ids)).toBe(key);
});

test.each([
  [{ section: 'Tax', subsection: 'Firms' }, 'Audit (Tax · Firms)'],
  [{ subsection: 'Firms' }, 'Audit (Firms)'],
  [{}, 'Audit'],
])('a service in %j is titled %j', (place, title) => {
  expect(formatRateTitle(rate(place))).toBe(title);
});

test.each([
  ['', undefined],
  ['  ', undefined],
  [' 12.5 ', 12.5],
  ['99.999', 100],
  ['0', 0],
  ['-1', undefined],
  ['ten', undefined],
])('the price %j counts as %s, else the service’s own is shown', (amount, price) => {
  expect(parseOverrideAmount(amount)).toBe(price);
  expect(resolveDisplayFee(700, { enabled: true, amount })).toBe(price ?? 700);
  expect(resolveDisplayFee(700, { enabled: false, amount })).toBe(700);
});
