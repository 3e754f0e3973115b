import {
  entityNameInitial,
  gstinChecksumChar,
  gstinEmbeddedPan,
  gstinMatchesPan,
  gstinStateCode,
  hasValidGstinChecksum,
  isValidGstinStateCode,
  isValidMobile,
  PAN_HOLDER_CODES,
  PAN_REGEX,
  panCategoryForConstitution,
  panHolderChar,
  panMatchesCategory,
  panNameChar,
  PIN_REGEX,
  surnameInitial,
} from '@morvela/contract/indianIdentifiers';
import { onboardingTexts } from '../../locales/enOnboarding.ts';
import { CONSTITUTIONS, KYC_FIELDS, type KycField, type KycForm } from './kycForm.ts';

const OPTIONAL: ReadonlySet<KycField> = new Set(['gstin', 'officeAddressLine2']);
const { t } = onboardingTexts;

/** What is wrong with a field, or an empty text. The firm's name is on record and no field of the form. */
export const validateField = (field: KycField, form: KycForm, firmName: string): string => {
  const value = form[field];
  const { length } = value.trim();
  if (length === 0 && !OPTIONAL.has(field)) return t('validation.required');
  switch (field) {
    case 'ownerName':
      if (length < 2) return t('validation.ownerNameMin');
      if (length > 100) return t('validation.ownerNameMax');
      return /[<>]/.test(value) ? t('validation.ownerNameInvalidChars') : '';
    case 'mobileNumber':
      return isValidMobile(value) ? '' : t('validation.mobileNumber');
    case 'emailId':
      return isEmail(value) ? '' : t('validation.emailId');
    case 'firmPan':
      return firmPanError(form, firmName);
    case 'gstin':
      return gstinError(form);
    case 'pinCode':
      return PIN_REGEX.test(value) ? '' : t('validation.pinCode');
    case 'officeAddress':
    case 'officeAddressLine2':
      return length > 50 ? t('validation.addressMax') : '';
    case 'city':
      return length > 100 ? t('validation.cityMax') : '';
    default:
      return '';
  }
};

export const validateAll = (form: KycForm, firmName: string) =>
  Object.fromEntries(KYC_FIELDS.map(field => [field, validateField(field, form, firmName)]));

const isEmail = (value: string) => {
  const [, domain = ''] = /^[^\s@]+@([^\s@]+)$/.exec(value) ?? [];
  return domain.slice(1, -1).includes('.');
};

/** A PAN knows only the letters A to Z: for a name in another script, or one that begins with a digit, it tells none. */
const letterFor = (name: string, initialOf: (name: string) => string) => {
  const isLatin = !/[^\P{L}A-Za-z]/u.test(name);
  const initial = initialOf(name);
  return isLatin && /^[A-Z]$/.test(initial) ? initial : '';
};

const firmPanError = ({ firmPan: pan, constitution, ownerName }: KycForm, firmName: string) => {
  if (!PAN_REGEX.test(pan)) return t('validation.pan');
  const holder = panHolderChar(pan);
  if (!PAN_HOLDER_CODES.some(code => code === holder)) return t('validation.panStatus', { actual: holder });
  const expected = panCategoryForConstitution(constitution);
  if (expected && !panMatchesCategory(pan, expected)) {
    const label = CONSTITUTIONS.find(({ value }) => value === constitution)?.label ?? constitution;
    return t('validation.firmPanType', { constitution: label, expected, actual: holder });
  }

  const actual = panNameChar(pan);
  const owner = letterFor(ownerName, surnameInitial);
  const firm = letterFor(firmName, entityNameInitial);
  if (constitution === 'SOLE' && expected) {
    if (!owner || owner === actual) return '';
    return t('validation.firmPanNameOwner', { name: ownerName.trim(), expected: owner, actual });
  }
  if (expected) {
    if (!firm || firm === actual) return '';
    return t('validation.firmPanNameFirm', { name: firmName.trim(), expected: firm, actual });
  }
  if ((!owner && !firm) || actual === owner || actual === firm) return '';
  return owner && firm && owner !== firm
    ? t('validation.firmPanNameAmbiguous', { owner, firm, actual })
    : t('validation.firmPanNameAny', { expected: owner || firm, actual });
};

const gstinError = ({ gstin: typed, firmPan }: KycForm) => {
  const gstin = typed.toUpperCase();
  if (!gstin) return '';
  if (gstin.length !== 15) return t('validation.gstin');
  const state = gstinStateCode(gstin);
  if (!isValidGstinStateCode(state)) return t('validation.gstinState', { actual: state });
  const pan = gstinEmbeddedPan(gstin);
  if (PAN_REGEX.test(firmPan)) {
    if (!gstinMatchesPan(gstin, firmPan))
      return t('validation.gstinPan', { expected: firmPan.toUpperCase(), actual: pan });
  } else if (!PAN_REGEX.test(pan) || !PAN_HOLDER_CODES.some(code => code === panHolderChar(pan))) {
    return t('validation.gstinPanShape', { actual: pan });
  }
  const [entity = '', fixed = '', check = ''] = gstin.slice(12);
  if (!/[1-9A-Z]/.test(entity)) return t('validation.gstinEntity', { actual: entity });
  if (fixed !== 'Z') return t('validation.gstinZ', { actual: fixed });
  if (!/[0-9A-Z]/.test(check)) return t('validation.gstin');
  return hasValidGstinChecksum(gstin)
    ? ''
    : t('validation.gstinChecksum', { expected: gstinChecksumChar(gstin), actual: check });
};
