import type { ClientType, TaxPortal } from '@morvela/contract/clients';

type Marker = 'email' | 'mobile' | 'ifsc' | 'maskedAccount';

/** One value that a government portal holds for a client. */
export type PortalFieldSpec = {
  portal: TaxPortal;
  /** The portal's own name for it, under which the client's record keeps it. */
  caption: string;
  /** What the form calls it, where that is clearer. */
  label?: string;
  kind?: 'select' | 'multiline' | 'date';
  options?: readonly string[];
  isFullWidth?: boolean;
  marker?: Marker;
};

export const YES_NO = ['Yes', 'No'] as const;

const TAXPAYER_TYPES = [
  'Regular',
  'Composition',
  'Casual Taxable Person',
  'Input Service Distributor (ISD)',
  'SEZ Unit',
  'SEZ Developer',
  'Non Resident Taxable Person',
  'Tax Deductor',
  'Tax Collector',
  'OIDAR',
  'UN Body / Embassy',
] as const;

const CONSTITUTIONS = [
  'Proprietorship',
  'Partnership',
  'Limited Liability Partnership',
  'Private Limited Company',
  'Public Limited Company',
  'Hindu Undivided Family',
  'Trust',
  'Society / Club',
  'Government Department',
  'Public Sector Undertaking',
  'Local Authority',
  'Foreign Company',
  'Others',
] as const;

const INCOME_TAX_CATEGORIES = [
  'Individual',
  'Hindu Undivided Family (HUF)',
  'Firm',
  'Company',
  'Association of Persons (AOP)',
  'Body of Individuals (BOI)',
  'Trust',
  'Local Authority',
  'Artificial Juridical Person',
  'Government',
] as const;

type Rest = Omit<PortalFieldSpec, 'portal' | 'caption'>;
const gst = (caption: string, rest: Rest = {}): PortalFieldSpec => ({ portal: 'GST', caption, ...rest });
const incomeTax = (caption: string, rest: Rest = {}): PortalFieldSpec => ({
  portal: 'INCOME_TAX',
  caption,
  ...rest,
});

const choice = (options: readonly string[]): Rest => ({ kind: 'select', options });
const LONG: Rest = { kind: 'multiline', isFullWidth: true };
const WIDE: Rest = { isFullWidth: true };

/** By the name that the form gives each. */
export const PORTAL_FIELDS = {
  gstStatus: gst('GSTIN/UIN/Temporary ID Status', {
    label: 'GSTIN Status',
    ...choice(['Active', 'Suspended', 'Cancelled', 'Inactive']),
  }),
  gstTaxpayerType: gst('Taxpayer Type', choice(TAXPAYER_TYPES)),
  gstConstitution: gst('Constitution of Business', choice(CONSTITUTIONS)),
  gstCoreActivity: gst('Nature of Core Business Activity'),
  gstComplianceRating: gst('Compliance Rating'),
  gstFieldVisit: gst('Field Visit Conducted?', choice(YES_NO)),
  gstStateJurisdiction: gst('State Jurisdiction', WIDE),
  gstCentreJurisdiction: gst('Centre Jurisdiction', WIDE),
  gstSignatoryDetails: gst('Authorized Signatory', {
    label: 'Authorized Signatory (full details)',
    ...LONG,
  }),
  gstSignatories: gst('Authorised Signatories', LONG),
  gstPromoters: gst('Promoter / Partners', LONG),
  gstPlaceOfBusiness: gst('Place of Business', LONG),
  gstBankAccount: gst('Bank Account Status', { label: 'Bank Account (as on GST portal)', ...LONG }),
  gstRegisteredName: gst('Registered Name'),
  gstContactPerson: gst('Contact Person'),
  gstDateOfFormation: gst('Date of Formation', { kind: 'date' }),
  gstEmail: gst('Email', { marker: 'email' }),
  gstPhone: gst('Phone', { marker: 'mobile' }),
  gstAddress: gst('Address', LONG),
  itEmail: incomeTax('Email Address', { marker: 'email' }),
  itMobile: incomeTax('Mobile Number', { marker: 'mobile' }),
  itAddress: incomeTax('Address', LONG),
  itCategory: incomeTax('Category', choice(INCOME_TAX_CATEGORIES)),
  itPanStatus: incomeTax('PAN Status', choice(['Active', 'Inactive', 'Deactivated'])),
  itJurisdiction: incomeTax('Jurisdiction Details', WIDE),
  itKeyPerson: incomeTax('Key Person Details', LONG),
  itIfsc: incomeTax('IFSC Code', { marker: 'ifsc' }),
  itBankStatus: incomeTax('Bank Account Status'),
  itBankName2: incomeTax('Bank Name 2'),
  itBankBranch2: incomeTax('Bank Branch 2'),
  itBankAccount2: incomeTax('Bank Account Number 2', { marker: 'maskedAccount' }),
  itIfsc2: incomeTax('IFSC Code 2', { marker: 'ifsc' }),
  itBankStatus2: incomeTax('Bank Account Status 2'),
} as const satisfies Record<string, PortalFieldSpec>;

export type PortalFieldKey = keyof typeof PORTAL_FIELDS;

/** The details that the client's record has columns of its own for, in the order in which they are sent. */
export const CLIENT_DETAIL_FIELDS = [
  'name',
  'type',
  'email',
  'phone',
  'pan',
  'contactPerson',
  'groupName',
  'address',
  'plotFlatNo',
  'building',
  'street',
  'area',
  'district',
  'city',
  'state',
  'pinCode',
  'gstin',
  'gstRegistrationDate',
  'natureOfBusiness',
  'authorizedSignatory',
  'dateOfBirthOrIncorporation',
  'cinOrLlpNumber',
  'bankName',
  'bankBranch',
  'bankAccountNumber',
  'bankAccountType',
] as const;

export type ClientDetailField = (typeof CLIENT_DETAIL_FIELDS)[number];

type ColumnMeta = {
  /** Its texts stand under `fields.<key>`, where that is not the column's own name. */
  key?: 'fullAddress' | 'cinOrLlp' | 'accountNumber' | 'accountType';
  kind?: 'select' | 'multiline' | 'date';
  maxLength?: number;
  isFullWidth?: boolean;
  isDigitsOnly?: boolean;
};

export const COLUMN_META: Record<ClientDetailField, ColumnMeta> = {
  name: {},
  type: { kind: 'select' },
  email: {},
  phone: { maxLength: 10, isDigitsOnly: true },
  pan: { maxLength: 10 },
  contactPerson: {},
  groupName: { maxLength: 100 },
  address: { key: 'fullAddress', kind: 'multiline', isFullWidth: true, maxLength: 500 },
  plotFlatNo: {},
  building: {},
  street: {},
  area: {},
  district: {},
  city: {},
  state: {},
  pinCode: { maxLength: 6, isDigitsOnly: true },
  gstin: { maxLength: 15 },
  gstRegistrationDate: { kind: 'date' },
  natureOfBusiness: { isFullWidth: true },
  authorizedSignatory: {},
  dateOfBirthOrIncorporation: { kind: 'date' },
  cinOrLlpNumber: { key: 'cinOrLlp' },
  bankName: {},
  bankBranch: {},
  bankAccountNumber: { key: 'accountNumber', maxLength: 18, isDigitsOnly: true },
  bankAccountType: { key: 'accountType' },
};

/** A detail of the record under the name that it has among a portal's own values, or one of those values. */
type LayoutItem = { column: ClientDetailField; label: string } | PortalFieldKey;
type PortalCard = { titleKey: PortalCardKey; items: readonly LayoutItem[] };
type PortalCardKey =
  | 'identity'
  | 'contact'
  | 'assessment'
  | 'bankAccount1'
  | 'bankAccount2'
  | 'registration'
  | 'business'
  | 'contactAndAddress'
  | 'people'
  | 'jurisdictionAndBank';

const own = (column: ClientDetailField, label: string) => ({ column, label });

/** The cards of each portal, in the form and on the client's page. With `BASIC_FIELDS` they hold every field once. */
export const PORTAL_LAYOUT: Record<TaxPortal, readonly PortalCard[]> = {
  INCOME_TAX: [
    {
      titleKey: 'identity',
      items: [
        own('pan', 'PAN'),
        'itCategory',
        'itPanStatus',
        own('dateOfBirthOrIncorporation', 'Date of Formation'),
        own('cinOrLlpNumber', 'CIN / LLP No.'),
      ],
    },
    { titleKey: 'contact', items: ['itEmail', 'itMobile', 'itAddress'] },
    { titleKey: 'assessment', items: ['itJurisdiction', 'itKeyPerson'] },
    {
      titleKey: 'bankAccount1',
      items: [
        own('bankName', 'Bank Name'),
        own('bankBranch', 'Bank Branch'),
        'itIfsc',
        own('bankAccountNumber', 'Bank Account Number'),
        own('bankAccountType', 'Account Type'),
        'itBankStatus',
      ],
    },
    {
      titleKey: 'bankAccount2',
      items: ['itBankName2', 'itBankBranch2', 'itIfsc2', 'itBankAccount2', 'itBankStatus2'],
    },
  ],
  GST: [
    {
      titleKey: 'registration',
      items: [
        own('gstin', 'GSTIN'),
        'gstRegisteredName',
        'gstStatus',
        own('gstRegistrationDate', 'GST Registered On'),
        'gstDateOfFormation',
        'gstTaxpayerType',
        'gstConstitution',
        'gstComplianceRating',
        'gstFieldVisit',
      ],
    },
    {
      titleKey: 'business',
      items: [own('natureOfBusiness', 'Nature of Business'), 'gstCoreActivity', 'gstPlaceOfBusiness'],
    },
    {
      titleKey: 'contactAndAddress',
      items: [
        'gstContactPerson',
        'gstEmail',
        'gstPhone',
        'gstAddress',
        own('plotFlatNo', 'Plot / Flat No.'),
        own('building', 'Building'),
        own('street', 'Street'),
        own('area', 'Area'),
        own('city', 'City'),
        own('district', 'District'),
        own('state', 'State'),
        own('pinCode', 'PIN Code'),
      ],
    },
    {
      titleKey: 'people',
      items: [
        own('authorizedSignatory', 'Authorized Signatory'),
        'gstSignatoryDetails',
        'gstSignatories',
        'gstPromoters',
      ],
    },
    {
      titleKey: 'jurisdictionAndBank',
      items: ['gstStateJurisdiction', 'gstCentreJurisdiction', 'gstBankAccount'],
    },
  ],
};

export const BASIC_FIELDS = [
  'name',
  'type',
  'email',
  'phone',
  'contactPerson',
  'groupName',
  'address',
] as const satisfies ClientDetailField[];

export const REQUIRED_FIELDS: readonly ClientDetailField[] = ['name', 'email', 'phone'];
/** Left blank while a client is edited, they stay as they are. */
export const KEEP_IF_BLANK: readonly ClientDetailField[] = ['pan', 'gstin', 'bankAccountNumber'];
export const UPPERCASE_FIELDS: readonly ClientDetailField[] = ['pan', 'gstin'];
export const DATE_FIELDS: readonly ClientDetailField[] = [
  'gstRegistrationDate',
  'dateOfBirthOrIncorporation',
];

/** Every field of the form as a text. */
export type ClientDetailsValues = Record<Exclude<ClientDetailField, 'type'> | PortalFieldKey, string> & {
  type: ClientType;
};

export const EMPTY_CLIENT_DETAILS = {
  ...Object.fromEntries([...CLIENT_DETAIL_FIELDS, ...Object.keys(PORTAL_FIELDS)].map(field => [field, ''])),
  type: 'INDIVIDUAL',
} as ClientDetailsValues;
