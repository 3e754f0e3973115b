import { exactText } from './texts.ts';

/*
 * PAN: five letters (the fourth is the holder type, the fifth the initial of the holder's surname or
 * entity name), four digits, a letter. GSTIN: state code, the holder's PAN, entity number, "Z", check
 * character. The patterns take capitals only: put what was typed in capitals before testing.
 */
export const PAN_REGEX = /^[A-Z]{5}(?!0000)[0-9]{4}[A-Z]$/;
export const GSTIN_REGEX = /^[0-9]{2}[A-Z]{5}[0-9]{4}[A-Z][1-9A-Z]Z[0-9A-Z]$/;
export const PIN_REGEX = /^[1-9][0-9]{5}$/;

export const PAN_HOLDER_CODES = ['A', 'B', 'C', 'F', 'G', 'H', 'J', 'L', 'P', 'T'] as const;

const HOLDER_CODE_OF_CONSTITUTION = new Map([
  ['SOLE', 'P'],
  ['PARTNERSHIP', 'F'],
  ['LLP', 'F'],
  ['COMPANY', 'C'],
]);

/** A value's position in this text is its value in the check-character sum. */
export const GSTIN_CHARSET = '0123456789ABCDEFGHIJKLMNOPQRSTUVWXYZ';

const capitalAt = (text: string, index: number) => text.charAt(index).toUpperCase();

export const panHolderChar = (pan: string) => capitalAt(pan, 3);
export const panNameChar = (pan: string) => capitalAt(pan, 4);

/** The holder letter that a firm's constitution calls for; none for an unknown constitution. */
export const panCategoryForConstitution = (constitution?: string | null) =>
  HOLDER_CODE_OF_CONSTITUTION.get(constitution ?? '');

export const panMatchesCategory = (pan: string, expected: string) =>
  panHolderChar(pan) === expected.toUpperCase();

export const surnameInitial = (name: string) => {
  const words = name
    .trim()
    .split(/\s+/)
    .map(word => word.replace(/[^A-Za-z]/g, ''))
    .filter(Boolean);
  return capitalAt(words.at(-1) ?? '', 0);
};

export const panMatchesSurname = (pan: string, name: string) => {
  const initial = surnameInitial(name);
  return initial !== '' && initial === panNameChar(pan);
};

const ENTITY_NAME_PREFIX = /^(?:m\/s|messrs)\.?\s+/i;

export const entityNameInitial = (name: string) =>
  capitalAt(name.replace(ENTITY_NAME_PREFIX, '').replace(/[^A-Za-z0-9]/g, ''), 0);

export const panMatchesEntityName = (pan: string, name: string) => {
  const initial = entityNameInitial(name);
  return initial !== '' && initial === panNameChar(pan);
};

export const gstinStateCode = (gstin: string) => gstin.slice(0, 2);

export const isValidGstinStateCode = (code: string) => {
  const value = /^[0-9]{2}$/.test(code) ? Number(code) : 0;
  return (value >= 1 && value <= 38) || value === 97 || value === 99;
};

export const gstinEmbeddedPan = (gstin: string) => gstin.slice(2, 12).toUpperCase();

export const gstinMatchesPan = (gstin: string, pan: string) => gstinEmbeddedPan(gstin) === pan.toUpperCase();

/** The check character that the first fourteen characters call for; empty when one of them cannot count. */
export const gstinChecksumChar = (gstin: string) => {
  const values = Array.from(gstin.slice(0, 14), character => GSTIN_CHARSET.indexOf(character.toUpperCase()));
  if (values.length < 14 || values.includes(-1)) return '';
  const sum = values.reduce((sum, value, position) => {
    const product = value * (position % 2 === 0 ? 1 : 2);
    return sum + Math.floor(product / 36) + (product % 36);
  }, 0);
  return GSTIN_CHARSET.charAt((36 - (sum % 36)) % 36);
};

export const hasValidGstinChecksum = (gstin: string) => {
  const expected = gstinChecksumChar(gstin);
  return expected !== '' && expected === capitalAt(gstin, 14);
};

const MOBILE_PREFIX_OF_LENGTH: Record<number, string | undefined> = {
  14: '0091',
  13: '091',
  12: '91',
  11: '0',
};

/** The digits of a number without its country or trunk prefix. */
export const stripMobilePrefix = (value: string) => {
  const digits = value.replace(/[^0-9]/g, '');
  const prefix = MOBILE_PREFIX_OF_LENGTH[digits.length];
  return prefix && digits.startsWith(prefix) ? digits.slice(prefix.length) : digits;
};

export const isValidMobile = (value: string) => /^[6-9][0-9]{9}$/.test(stripMobilePrefix(value));

/** The ten digits of a valid number; anything else comes back as it was typed. */
export const normalizeMobile = (value: string) => (isValidMobile(value) ? stripMobilePrefix(value) : value);

export const MOBILE_ERROR = 'Enter a valid 10-digit mobile number';

/* These check a number and leave it as it is: whoever stores it applies `normalizeMobile`. */
export const requiredMobileField = exactText(50, MOBILE_ERROR)
  .min(1, { error: 'Phone number is required', abort: true })
  .refine(isValidMobile, MOBILE_ERROR);

export const optionalMobileField = exactText(50, MOBILE_ERROR)
  .optional()
  .refine(value => !value || isValidMobile(value), MOBILE_ERROR);

/** A stored number may be changed but not cleared. */
export const editPhoneField = (hasExistingPhone: boolean) =>
  hasExistingPhone ? requiredMobileField : optionalMobileField;
