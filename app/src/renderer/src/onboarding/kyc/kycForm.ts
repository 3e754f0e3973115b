import type { FirmRecord, FirmSetupBody } from '@morvela/contract/firm';
import { onboardingTexts } from '../../locales/enOnboarding.ts';

export const INITIAL_FORM = {
  ownerName: '',
  mobileNumber: '',
  emailId: '',
  firmPan: '',
  constitution: '',
  gstin: '',
  officeAddress: '',
  officeAddressLine2: '',
  pinCode: '',
  city: '',
  state: '',
};

export type KycForm = typeof INITIAL_FORM;
export type KycField = keyof KycForm;
export const KYC_FIELDS = Object.keys(INITIAL_FORM) as KycField[];

const { t } = onboardingTexts;
export const CONSTITUTIONS = [
  { value: 'SOLE', label: t('firm.constitution.options.sole') },
  { value: 'PARTNERSHIP', label: t('firm.constitution.options.partnership') },
  { value: 'LLP', label: t('firm.constitution.options.llp') },
  { value: 'COMPANY', label: t('firm.constitution.options.company') },
];

/** What is known of the firm fills the fields in which nothing has been typed yet. */
export const fillFromFirm = (typed: KycForm, firm: FirmRecord): KycForm => {
  const [line1, line2] = (firm.officeAddress ?? '').split(/\r?\n/);
  const known: KycForm = {
    ownerName: firm.ownerFullName || firm.ownerName || '',
    mobileNumber: firm.mobileNumber || firm.adminPhone || '',
    emailId: firm.emailId || firm.email || firm.adminEmail || '',
    firmPan: firm.firmPan || '',
    constitution: firm.legalConstitution || '',
    gstin: firm.gstin || '',
    officeAddress: line1 || '',
    officeAddressLine2: firm.officeAddress2 || line2 || '',
    pinCode: firm.pinCode || '',
    city: firm.city || '',
    state: firm.state || '',
  };
  return Object.fromEntries(KYC_FIELDS.map(field => [field, typed[field] || known[field]])) as KycForm;
};

export const toSetupBody = (form: KycForm, categories: string[]): FirmSetupBody => {
  const trimmed = Object.fromEntries(KYC_FIELDS.map(field => [field, form[field].trim()])) as KycForm;
  return {
    ownerFullName: trimmed.ownerName,
    mobileNumber: trimmed.mobileNumber || undefined,
    emailId: trimmed.emailId || undefined,
    categories,
    firmPan: trimmed.firmPan,
    // The field offers these and no others.
    legalConstitution: trimmed.constitution as FirmSetupBody['legalConstitution'],
    gstin: trimmed.gstin || undefined,
    officeAddress: trimmed.officeAddress,
    officeAddress2: trimmed.officeAddressLine2 || undefined,
    pinCode: trimmed.pinCode,
    city: trimmed.city,
    state: trimmed.state,
  };
};
