import type { CreateClientBody } from '@morvela/contract/clients';
import { PAN_REGEX } from '@morvela/contract/indianIdentifiers';
import { z } from 'zod';
import type { Translate } from '../form/clientDetailsRules.ts';

const capitals = z.string().trim().toUpperCase();

/** Logins to the government portals, which tell the rest. One portal is enough. */
export const portalIntakeSchema = (t: Translate) =>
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
