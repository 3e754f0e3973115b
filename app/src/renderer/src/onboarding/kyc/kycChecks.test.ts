import { gstinChecksumChar } from '@morvela/contract/indianIdentifiers';
import { expect, test } from 'vitest';
import { validateField } from './kycChecks.ts';
import { INITIAL_FORM, type KycForm } from './kycForm.ts';

const check = (field: keyof KycForm, form: Partial<KycForm>, firmName = 'M/s. Patel & Sons') =>
  validateField(field, { ...INITIAL_FORM, ownerName: 'Asha Sen', ...form }, firmName);

test.each<[string, Partial<KycForm>, string, string?]>([
  ['its shape', { firmPan: 'AAKFP0000M' }, 'Use PAN format AAAAA9999A'],
  ['its kind of holder', { firmPan: 'AAKXP4821M' }, '"X" is not a valid PAN holder type'],
  [
    'the constitution',
    { firmPan: 'AAKPP4821M', constitution: 'PARTNERSHIP' },
    'for Partnership it must be "F", not "P"',
  ],
  [
    'the firm’s name',
    { firmPan: 'AAKFS4821M', constitution: 'LLP' },
    'for "M/s. Patel & Sons" it must be "P"',
  ],
  ['the owner’s surname', { firmPan: 'AAKPP4821M', constitution: 'SOLE' }, 'for "Asha Sen" it must be "S"'],
  ['both names', { firmPan: 'AAKFX4821M' }, '"S" for a proprietor or "P" for the firm, not "X"'],
  ['the one letter of both names', { firmPan: 'AAKFX4821M' }, 'it must be "S", not "X"', 'Sharma & Co'],
])('a PAN is refused because of %s', (_what, form, message, firmName) => {
  expect(check('firmPan', form, firmName)).toContain(message);
});

test.each<[string, Partial<KycForm>]>([
  ['M/s. Patel & Sons', { firmPan: 'AAKFS4821M' }],
  ['M/s. Patel & Sons', { firmPan: 'AAKFP4821M' }],
  // The card of such a firm shows a letter that nobody can tell from here.
  ['3S Advisors LLP', { firmPan: 'AAKFT4821M', constitution: 'LLP' }],
  ['शर्मा एंड एसोसिएट्स LLP', { firmPan: 'AAKFS4821M', constitution: 'LLP' }],
  ['शर्मा एंड एसोसिएट्स', { firmPan: 'AAKPG4821M', constitution: 'SOLE', ownerName: 'Harpreet गिल' }],
])('the firm %s may have the PAN of %j', (firmName, form) => {
  expect(check('firmPan', form, firmName)).toBe('');
});

const PAN = 'AAKFS4821M';
const withCheck = (start: string) => start + gstinChecksumChar(start);

test.each([
  ['27AAKFS', 'Use GSTIN format'],
  [withCheck(`39${PAN}1Z`), '"39" is not a valid state code'],
  [withCheck('27AAKFS0000M1Z'), 'must be a valid PAN — "AAKFS0000M" is not'],
  [withCheck(`27${PAN}0Z`), 'must be 1–9 or A–Z, not "0"'],
  [withCheck(`27${PAN}1Y`), 'must be "Z", not "Y"'],
  [`27${PAN}1Z${gstinChecksumChar(`27${PAN}1Z`) === 'A' ? 'B' : 'A'}`, 'Last character is a check digit'],
])('the GSTIN %s alone says %j', (gstin, message) => {
  expect(check('gstin', { gstin })).toContain(message);
});

test('a GSTIN belongs to the firm’s PAN', () => {
  const gstin = withCheck(`27${PAN}1Z`);
  expect(check('gstin', { gstin, firmPan: 'AAKFS4822M' })).toContain('must be your firm PAN "AAKFS4822M"');
  expect(check('gstin', { gstin, firmPan: PAN })).toBe('');
  expect(check('gstin', { gstin })).toBe('');
});

test.each<[keyof KycForm, string, string]>([
  ['ownerName', ' ', 'Required'],
  ['ownerName', ' A ', 'at least 2'],
  ['ownerName', 'A <b>', "'<' or '>'"],
  ['emailId', 'asha@sen.', 'valid email'],
  ['mobileNumber', '5982001120', '10-digit'],
  ['pinCode', '012345', '6 digits'],
  ['officeAddressLine2', 'x'.repeat(51), '50 characters'],
])('%s cannot be %j', (field, value, message) => {
  expect(check(field, { [field]: value })).toContain(message);
});
