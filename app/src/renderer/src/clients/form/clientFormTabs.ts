import type { TaxPortal } from '@morvela/contract/clients';
import { Landmark, type LucideIcon, Receipt, UserRound } from 'lucide-react';
import {
  BASIC_FIELDS,
  type ClientDetailField,
  COLUMN_META,
  PORTAL_FIELDS,
  PORTAL_LAYOUT,
  type PortalFieldKey,
  type PortalFieldSpec,
} from '../portalFields.ts';
import type { Translate } from './clientDetailsRules.ts';

/** One field as the form draws it. */
export type ClientFieldSpec = {
  name: ClientDetailField | PortalFieldKey;
  label: string;
  kind: 'text' | 'select' | 'multiline' | 'date';
  options?: { value: string; label: string }[];
  isWide?: boolean;
  isUppercase?: boolean;
  isDigitsOnly?: boolean;
  prefix?: string;
  maxLength?: number;
  placeholder?: string;
  hint?: string;
};

export type ClientFormTab = {
  key: 'basic' | 'incomeTax' | 'gst';
  title: string;
  description: string;
  icon: LucideIcon;
  groups: { title?: string; fields: ClientFieldSpec[] }[];
};

const PLACEHOLDERS = {
  name: 'fields.name.placeholder',
  email: 'fields.email.placeholder',
  phone: 'fields.phone.placeholder',
  pan: 'fields.pan.placeholder',
  contactPerson: 'fields.contactPerson.placeholder',
  groupName: 'fields.groupName.placeholder',
  address: 'fields.fullAddress.placeholder',
  city: 'fields.city.placeholder',
  state: 'fields.state.placeholder',
  pinCode: 'fields.pinCode.placeholder',
  gstin: 'fields.gstin.placeholder',
  natureOfBusiness: 'fields.natureOfBusiness.placeholder',
  cinOrLlpNumber: 'fields.cinOrLlp.placeholder',
  bankName: 'fields.bankName.placeholder',
  bankBranch: 'fields.bankBranch.placeholder',
  bankAccountType: 'fields.accountType.placeholder',
} as const;

const hasPlaceholder = (field: ClientDetailField): field is keyof typeof PLACEHOLDERS =>
  field in PLACEHOLDERS;

const MOBILE = { isDigitsOnly: true, prefix: '+91', maxLength: 10 };

export const column = (t: Translate, name: ClientDetailField, label: string): ClientFieldSpec => {
  const { kind = 'text', isFullWidth, isDigitsOnly, maxLength } = COLUMN_META[name];
  return {
    name,
    label,
    kind,
    isWide: isFullWidth,
    isDigitsOnly,
    maxLength,
    isUppercase: name === 'pan' || name === 'gstin',
    placeholder: hasPlaceholder(name) ? t(PLACEHOLDERS[name]) : undefined,
    ...(name === 'phone' && MOBILE),
    ...(name === 'type' && {
      options: [
        { value: 'INDIVIDUAL', label: t('fields.type.individual') },
        { value: 'COMPANY', label: t('fields.type.company') },
      ],
    }),
  };
};

export const portalField = (t: Translate, name: PortalFieldKey): ClientFieldSpec => {
  const spec: PortalFieldSpec = PORTAL_FIELDS[name];
  const { caption, label = caption, kind = 'text', options, isFullWidth, marker } = spec;
  return {
    name,
    label,
    kind,
    options: options?.map(option => ({ value: option, label: option })),
    isWide: isFullWidth,
    ...(marker === 'mobile' && MOBILE),
    ...(marker === 'ifsc' && { isUppercase: true, maxLength: 11 }),
    ...(marker === 'maskedAccount' && {
      isDigitsOnly: true,
      maxLength: 18,
      hint: t('fields.maskedAccountHint'),
    }),
  };
};

const portalTab = (
  t: Translate,
  portal: TaxPortal,
  key: 'incomeTax' | 'gst',
  icon: LucideIcon,
): ClientFormTab => ({
  key,
  icon,
  title: t(`formTabs.${key}.title`),
  description: t(`formTabs.${key}.description`),
  groups: PORTAL_LAYOUT[portal].map(({ titleKey, items }) => ({
    title: t(`formGroups.${titleKey}`),
    fields: items.map(item =>
      typeof item === 'string' ? portalField(t, item) : column(t, item.column, item.label),
    ),
  })),
});

export const buildTabs = (t: Translate): ClientFormTab[] => {
  const labels: Record<(typeof BASIC_FIELDS)[number], string> = {
    name: t('fields.name.label'),
    type: t('fields.type.label'),
    email: t('fields.email.label'),
    phone: t('fields.phone.label'),
    contactPerson: t('fields.contactPerson.label'),
    groupName: t('fields.groupName.label'),
    address: t('fields.fullAddress.label'),
  };
  return [
    {
      key: 'basic',
      icon: UserRound,
      title: t('formTabs.basic.title'),
      description: t('formTabs.basic.description'),
      groups: [{ fields: BASIC_FIELDS.map(field => column(t, field, labels[field])) }],
    },
    portalTab(t, 'INCOME_TAX', 'incomeTax', Landmark),
    portalTab(t, 'GST', 'gst', Receipt),
  ];
};

export const fieldsOf = ({ groups }: ClientFormTab) => groups.flatMap(({ fields }) => fields);
