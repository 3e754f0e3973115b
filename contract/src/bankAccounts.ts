import { z } from 'zod';
import { capitalsText, codeText, text } from './texts.ts';

export const ACCOUNT_TYPES = ['CURRENT', 'SAVINGS', 'OD', 'CC'] as const;

/** An account that the firm's clients pay into. Its whole number never comes back. */
export type BankAccount = {
  id: string;
  label: string;
  bankName: string;
  bankBranch?: string;
  accountType?: (typeof ACCOUNT_TYPES)[number];
  accountNumberMasked: string;
  ifsc: string;
  upiId?: string;
  /** On the invoices of every client that has no other one. A firm has at most one. */
  isDefault: boolean;
};

/** What is left out is none, except for the number: an edited account keeps its own. */
export const bankAccountBody = z.object({
  label: text(100).min(1, 'Enter a name for this account'),
  bankName: text(150).min(1, 'Enter the name of the bank'),
  bankBranch: text(150).optional(),
  accountType: z.enum(ACCOUNT_TYPES).optional(),
  accountNumber: codeText(/^\d{9,18}$/, 'Account number must be 9–18 digits').optional(),
  ifsc: capitalsText(/^[A-Z]{4}0[A-Z0-9]{6}$/, 'Enter a valid 11-character IFSC (e.g. SBIN0007456)').meta({
    examples: ['SBIN0007456'],
  }),
  upiId: text(100).optional(),
});
export type BankAccountInput = z.input<typeof bankAccountBody>;

/** Null for the firm's default account. */
export const clientBankAccountBody = z.object({ bankAccountId: z.uuid().nullable() });
