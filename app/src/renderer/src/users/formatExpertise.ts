import { EXPERTISE_OPTIONS } from '@morvela/contract/expertise';

const LABEL_BY_VALUE = new Map<string, string>(EXPERTISE_OPTIONS.map(({ value, label }) => [value, label]));

const NONE = '—';

/** A code that the catalogue doesn't know reads like its words: TAX_AUDIT as "Tax Audit". */
const toTitle = (code: string) =>
  code
    .split('_')
    .map(word => word.charAt(0).toUpperCase() + word.slice(1).toLowerCase())
    .join(' ')
    .trim();

/** Areas of expertise, given by their codes, as a person reads them. */
export const formatExpertise = (codes: readonly string[] | null | undefined) =>
  (codes ?? [])
    .map(code => LABEL_BY_VALUE.get(code) ?? toTitle(code))
    .filter(Boolean)
    .join(', ') || NONE;
