import { FIRM_YEAR_MIN, LEGAL_CONSTITUTIONS, type UpdateFirmProfileBody } from '@morvela/contract/firm';
import { GSTIN_REGEX, PIN_REGEX } from '@morvela/contract/indianIdentifiers';
import type { FirmProfile } from '../../firm/firmProfile.ts';
import { settingsTexts } from '../../locales/enSettings.ts';

const FIRM_YEAR_MAX = new Date().getFullYear();
const ICAI_FRN_REGEX = /^[0-9A-Z/]{6,20}$/;
export const ADDRESS_LINE_MAX = 50;
const PLACE_MAX = 100;

/** As the fields show them: all texts. */
export type FirmValues = {
  name: string;
  legalConstitution: string;
  yearEstablished: string;
  gstin: string;
  icaiFirmRegNo: string;
  ownerFullName: string;
  officeAddress: string;
  officeAddressLine2: string;
  city: string;
  state: string;
  pinCode: string;
};
export type FirmField = keyof FirmValues;

export const firmValues = (profile: FirmProfile | undefined): FirmValues => {
  const [officeAddress = '', officeAddressLine2 = ''] = profile?.officeAddress.split('\n') ?? [];
  return {
    name: profile?.name ?? '',
    legalConstitution: profile?.legalConstitution ?? '',
    yearEstablished: String(profile?.yearEstablished ?? ''),
    gstin: profile?.gstin ?? '',
    icaiFirmRegNo: profile?.icaiRegistration ?? '',
    ownerFullName: profile?.ownerFullName ?? '',
    officeAddress,
    officeAddressLine2,
    city: profile?.city ?? '',
    state: profile?.state ?? '',
    pinCode: profile?.pinCode ?? '',
  };
};

const { t } = settingsTexts;

const isYear = (text: string) =>
  /^\d{4}$/.test(text) && Number(text) >= FIRM_YEAR_MIN && Number(text) <= FIRM_YEAR_MAX;

const checkAddressLine = (line: string) =>
  line.trim().length > ADDRESS_LINE_MAX ? t('firm.addressMax') : undefined;
const checkPlace = (place: string) => (place.length > PLACE_MAX ? t('firm.cityStateError') : undefined);

/** In the order in which a save looks at them. */
const CHECKS: Partial<Record<FirmField, (value: string) => string | undefined>> = {
  pinCode: pin => (pin && !PIN_REGEX.test(pin) ? t('firm.pinError') : undefined),
  officeAddress: checkAddressLine,
  officeAddressLine2: checkAddressLine,
  city: checkPlace,
  state: checkPlace,
  name: name => (name.trim() ? undefined : t('firm.nameRequired')),
  icaiFirmRegNo: number =>
    number.trim() && !ICAI_FRN_REGEX.test(number.trim()) ? t('firm.frnError') : undefined,
  gstin: gstin => (gstin.trim() && !GSTIN_REGEX.test(gstin.trim()) ? t('firm.gstinError') : undefined),
  yearEstablished: year =>
    year.trim() && !isYear(year.trim())
      ? t('firm.yearError', { min: FIRM_YEAR_MIN, max: FIRM_YEAR_MAX })
      : undefined,
};

export const CHECKED_FIELDS = Object.keys(CHECKS) as FirmField[];

/** What is wrong with a field. */
export const validateFirmField = (field: FirmField, values: FirmValues) => CHECKS[field]?.(values[field]);

/**
 * What somebody changed; the rest may have been changed by a colleague meanwhile. Facts about the firm's identity are never
 * sent empty; the GSTIN only as long as none is on record.
 */
export const toFirmBody = (values: FirmValues, stored: FirmProfile): UpdateFirmProfileBody => {
  const known = firmValues(stored);
  const differs = (...fields: FirmField[]) => fields.some(field => values[field] !== known[field]);
  const [ownerFullName, icaiFirmRegNo] = [values.ownerFullName.trim(), values.icaiFirmRegNo.trim()];
  const [gstin, year] = [values.gstin.trim(), values.yearEstablished.trim()];
  const legalConstitution = LEGAL_CONSTITUTIONS.find(code => code === values.legalConstitution);
  const lines = [values.officeAddress.trim(), values.officeAddressLine2.trim()].filter(Boolean);
  return {
    ...(differs('name') && { name: values.name.trim() }),
    ...(differs('ownerFullName') && ownerFullName && { ownerFullName }),
    ...(differs('legalConstitution') && legalConstitution && { legalConstitution }),
    ...(differs('icaiFirmRegNo') && icaiFirmRegNo && { icaiFirmRegNo }),
    ...(gstin && !stored.gstin && { gstin }),
    ...(differs('yearEstablished') && year && { yearEstablished: Number(year) }),
    ...(differs('officeAddress', 'officeAddressLine2') && {
      // Only two lines have a field; the others stay.
      officeAddress: [...lines, ...stored.officeAddress.split('\n').slice(2)].join('\n'),
    }),
    ...(differs('city') && { city: values.city }),
    ...(differs('state') && { state: values.state }),
    ...(differs('pinCode') && { pinCode: values.pinCode }),
  };
};
