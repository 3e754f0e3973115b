import { describe, expect, test } from 'vitest';
import {
  editPhoneField,
  entityNameInitial,
  GSTIN_REGEX,
  gstinChecksumChar,
  hasValidGstinChecksum,
  isValidGstinStateCode,
  isValidMobile,
  normalizeMobile,
  PAN_REGEX,
  panCategoryForConstitution,
  panMatchesEntityName,
  panMatchesSurname,
  PIN_REGEX,
  surnameInitial,
} from './indianIdentifiers.ts';

test.each([
  [PAN_REGEX, 'ABCPE0001F', true],
  [PAN_REGEX, 'ABCPE0000F', false],
  [PAN_REGEX, 'abcpe0001f', false],
  [PAN_REGEX, 'ABCPE0001F ', false],
  [GSTIN_REGEX, '27ABCPE1234F1Z0', true],
  [GSTIN_REGEX, '27ABCPE0000F1Z0', true],
  [GSTIN_REGEX, '27ABCPE1234F0Z0', false],
  [GSTIN_REGEX, '27ABCPE1234F1Y0', false],
  [PIN_REGEX, '400001', true],
  [PIN_REGEX, '040001', false],
  [PIN_REGEX, '4000011', false],
])('%s takes %j: %s', (pattern, text, passes) => {
  expect(pattern.test(text)).toBe(passes);
});

describe('GSTIN', () => {
  test.each([
    ['27ABCDE1234F1Z', '0'],
    ['22AAAAA0000A1Z', 'C'],
    ['27abcde1234f1z', '0'],
    ['27ABCDE1234F1-', ''],
    ['27ABCDE1234F1', ''],
  ])('%j calls for the check character %j', (start, expected) => {
    expect(gstinChecksumChar(start)).toBe(expected);
  });

  test('the check character is the fifteenth, in either case', () => {
    expect(hasValidGstinChecksum('22AAAAA0000A1Zc')).toBe(true);
    expect(hasValidGstinChecksum('22AAAAA0000A1Z5')).toBe(false);
    expect(hasValidGstinChecksum('22AAAAA0000A1Z')).toBe(false);
  });

  test('only state codes in use are valid', () => {
    const codes = ['01', '38', '97', '99', '00', '39', '96', '98', '7', '1a'];
    expect(codes.filter(isValidGstinStateCode)).toEqual(['01', '38', '97', '99']);
  });
});

describe('names behind a PAN', () => {
  test.each([
    [surnameInitial, 'Asha  Rao', 'R'],
    [surnameInitial, 'Asha Rao ...', 'R'],
    [surnameInitial, '', ''],
    [entityNameInitial, 'M/s. Patel & Co', 'P'],
    [entityNameInitial, 'messrs Patel', 'P'],
    [entityNameInitial, 'M/s.Patel', 'M'],
    [entityNameInitial, ' M/s. Patel', 'M'],
    [entityNameInitial, '3i Advisors', '3'],
  ])('%o of %j', (initial, name, expected) => {
    expect(initial(name)).toBe(expected);
  });

  test('a name without letters matches no PAN', () => {
    expect(panMatchesSurname('ABCPR1234F', 'Asha Rao')).toBe(true);
    expect(panMatchesSurname('ABCP', '...')).toBe(false);
    expect(panMatchesEntityName('ABCF', '')).toBe(false);
  });

  test('a constitution calls for its holder letter', () => {
    expect(['SOLE', 'LLP', 'COMPANY', '', 'TRUST'].map(panCategoryForConstitution)).toEqual([
      'P',
      'F',
      'C',
      undefined,
      undefined,
    ]);
  });
});

const messageOf = (field: ReturnType<typeof editPhoneField>, value?: string) =>
  field.safeParse(value).error?.issues.map(issue => issue.message);

describe('mobile numbers', () => {
  test.each([
    ['+91 98765-43210', '9876543210'],
    ['00919876543210', '9876543210'],
    ['0919876543210', '9876543210'],
    ['09876543210', '9876543210'],
    ['449876543210', '449876543210'],
    [' 58765 43210 ', ' 58765 43210 '],
  ])('%j is kept as %j', (typed, kept) => {
    expect(normalizeMobile(typed)).toBe(kept);
    expect(isValidMobile(typed)).toBe(kept === '9876543210');
  });

  test('a stored number may be changed but not cleared', () => {
    expect(messageOf(editPhoneField(true), '')).toEqual(['Phone number is required']);
    expect(messageOf(editPhoneField(true), '123')).toEqual(['Enter a valid 10-digit mobile number']);
    expect(messageOf(editPhoneField(false), '')).toBeUndefined();
    expect(messageOf(editPhoneField(false))).toBeUndefined();
    expect(messageOf(editPhoneField(false), '123')).toEqual(['Enter a valid 10-digit mobile number']);
  });
});
