import { CLIENT_TYPES, type CreateClientBody } from '@morvela/contract/clients';
import { isValidMobile, PAN_REGEX } from '@morvela/contract/indianIdentifiers';
import type { TFunction } from 'i18next';
import { z } from 'zod';

type Texts = TFunction<'clients'>;

const capitals = z.string().trim().toUpperCase();

/** Logins to the government portals, which tell the rest. One portal is enough. */
export const portalIntakeSchema = (t: Texts) =>
  z
    .object({
      pan: capitals
        .min(1, { error: t('validation.panRequired'), abort: true })
        .regex(PAN_REGEX, t('validation.panInvalid')),
      incomeTaxPassword: z.string().trim(),
      gstUsername: z.string().trim(),
      // A blank at its end may belong to it.
      gstPassword: z.string(),
    })
    .superRefine(({ incomeTaxPassword, gstUsername, gstPassword }, context) => {
      const refuse = (field: string, message: string) =>
        context.addIssue({ code: 'custom', path: [field], message });
      const hasGstPassword = gstPassword.trim() !== '';
      if (!gstUsername && !hasGstPassword) {
        if (!incomeTaxPassword) refuse('incomeTaxPassword', t('validation.atLeastOnePortal'));
      } else if (!gstUsername) refuse('gstUsername', t('validation.gstUsernameRequired'));
      else if (!hasGstPassword) refuse('gstPassword', t('validation.gstPasswordRequired'));
    });

export type PortalIntakeValues = z.infer<ReturnType<typeof portalIntakeSchema>>;

export const NO_LOGINS: PortalIntakeValues = {
  pan: '',
  incomeTaxPassword: '',
  gstUsername: '',
  gstPassword: '',
};

export const toPortalIntake = ({
  pan,
  incomeTaxPassword,
  gstUsername,
  gstPassword,
}: PortalIntakeValues): CreateClientBody => ({
  pan,
  incomeTaxPassword,
  ...(gstUsername && { gstUsername, gstPassword }),
});

const upTo = (max: number, t: Texts) => z.string().trim().max(max, t('validation.tooLong', { max }));

export const manualIntakeSchema = (t: Texts) =>
  z.object({
    name: z
      .string()
      .trim()
      .min(1, { error: t('validation.nameRequired'), abort: true })
      .min(2, t('validation.nameMin'))
      .max(200, t('validation.nameMax'))
      .regex(/^[^<>]*$/, t('validation.nameInvalid')),
    type: z.enum(CLIENT_TYPES),
    email: z
      .string()
      .trim()
      .min(1, { error: t('validation.emailRequired'), abort: true })
      .pipe(z.email(t('validation.emailInvalid'))),
    phone: z
      .string()
      .trim()
      .min(1, { error: t('validation.phoneRequired'), abort: true })
      .refine(isValidMobile, t('validation.phoneInvalid')),
    pan: capitals.refine(pan => !pan || PAN_REGEX.test(pan), t('validation.panInvalid')),
    contactPerson: upTo(200, t),
    address: upTo(500, t),
  });

export type ManualIntakeValues = z.infer<ReturnType<typeof manualIntakeSchema>>;

export const NO_DETAILS: ManualIntakeValues = {
  name: '',
  type: 'INDIVIDUAL',
  email: '',
  phone: '',
  pan: '',
  contactPerson: '',
  address: '',
};

/** What is blank is left out. */
export const toManualIntake = ({
  pan,
  contactPerson,
  address,
  ...details
}: ManualIntakeValues): CreateClientBody => ({
  ...details,
  source: 'MANUAL',
  pan: pan || undefined,
  contactPerson: contactPerson || undefined,
  address: address || undefined,
});
