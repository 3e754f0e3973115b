import { z } from 'zod';
import { emailText, exactText } from './texts.ts';

export type FirmStatus =
  | 'OWNER_IDENTITY_PENDING'
  | 'FIRM_IDENTITY_PENDING'
  | 'ADDRESS_PENDING'
  | 'PENDING_PASSWORD_CHANGE'
  | 'ACTIVE';

/** One role of a person. The first role of the list is the acting one. */
export type FirmRole = {
  roleId: string;
  roleCode: string;
  roleName: string;
  firmId: string | null;
  firmName: string | null;
  firmStatus: FirmStatus | null;
  /** A smaller rank is more senior. */
  rank: number;
  permissions: string[];
  /** Codes of the expertise catalogue. */
  expertise?: string[];
};

/** The signed-in person, as the login endpoint answers. */
export type LoginAnswer = {
  id: string;
  email: string;
  name: string;
  isSuperAdmin: boolean;
  isPasswordChangeRequired: boolean;
  roles: FirmRole[];
};

export const loginBody = z.object({ idToken: exactText(20_000).min(1), portal: z.literal('CA') });
export type LoginBody = z.infer<typeof loginBody>;

export const PASSWORD_MIN_LENGTH = 8;
export const PASSWORD_MAX_LENGTH = 128;

/** The rules of a permanent password, in the order of the checklist. */
export const PASSWORD_RULES = [
  {
    key: 'length',
    test: (password: string) =>
      password.length >= PASSWORD_MIN_LENGTH && password.length <= PASSWORD_MAX_LENGTH,
  },
  { key: 'uppercase', test: (password: string) => /\p{Lu}/u.test(password) },
  { key: 'lowercase', test: (password: string) => /\p{Ll}/u.test(password) },
  { key: 'number', test: (password: string) => /\d/.test(password) },
  { key: 'special', test: (password: string) => /[^\p{L}\p{N}\s]/u.test(password) },
] as const;

export const unmetPasswordRules = (password: string) => PASSWORD_RULES.filter(rule => !rule.test(password));

export const isStrongPassword = (password: string) => unmetPasswordRules(password).length === 0;

/** The strength rules are answered as a 400 with a message of their own, so the wire takes any text. */
export const changePasswordBody = z.object({ newPassword: exactText(4096) });
export type ChangePasswordBody = z.infer<typeof changePasswordBody>;

export const forgotPasswordBody = z.object({ email: emailText() });
export type ForgotPasswordBody = z.infer<typeof forgotPasswordBody>;

export type SocketTicket = { ticket: string };
