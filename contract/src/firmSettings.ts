import { z } from 'zod';
import { exactText } from './texts.ts';

/** By rule 46 of the CGST Rules, which also knows no other characters than these. */
export const INVOICE_NUMBER_MAX_LENGTH = 16;
const INVOICE_NUMBER_CHARACTERS = /^[A-Za-z0-9/-]*$/;
/** With a dash and a number below a million behind it. */
export const INVOICE_PREFIX_MAX_LENGTH = INVOICE_NUMBER_MAX_LENGTH - '-999999'.length;
export const PAYMENT_TERMS_MIN_DAYS = 1;
export const PAYMENT_TERMS_MAX_DAYS = 365;

const PAYMENT_TERMS_ERROR = `Payment terms must be between ${PAYMENT_TERMS_MIN_DAYS} and ${PAYMENT_TERMS_MAX_DAYS} days.`;

/** A firm's invoice settings. */
export const firmSettingsBody = z.object({
  invoicePrefix: z
    .string()
    .trim()
    .min(1, 'Invoice prefix is required.')
    .max(INVOICE_PREFIX_MAX_LENGTH, {
      abort: true,
      error: `Invoice prefix can be at most ${INVOICE_PREFIX_MAX_LENGTH} characters.`,
    })
    .regex(INVOICE_NUMBER_CHARACTERS, 'Use only letters A to Z, digits, - and / in the invoice prefix.')
    .meta({ examples: ['SIA'] }),
  dueDays: z
    .int(PAYMENT_TERMS_ERROR)
    .min(PAYMENT_TERMS_MIN_DAYS, PAYMENT_TERMS_ERROR)
    .max(PAYMENT_TERMS_MAX_DAYS, PAYMENT_TERMS_ERROR),
  currency: z.enum(['INR', 'USD']),
  /** The firm's default GST rate in percent. */
  gstRate: z.number().min(0).max(100),
  footerNotes: exactText(5000),
  isLutEnabled: z.boolean(),
  lutNumber: exactText(100),
});
export type FirmSettings = z.infer<typeof firmSettingsBody>;

/** Changes only what it names. */
export const updateFirmSettingsBody = firmSettingsBody.partial();
export type UpdateFirmSettingsBody = z.infer<typeof updateFirmSettingsBody>;
