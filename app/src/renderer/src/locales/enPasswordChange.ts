import { addTexts } from './catalogue.ts';

export const enPasswordChange = {
  header: {
    passwordRequired: 'Password required',
  },
  badge: 'First login security',
  title: 'Create your permanent password',
  subtitle: 'Your account is using a temporary password. Please set a permanent password to continue.',
  fields: {
    newPassword: 'New password',
    confirmPassword: 'Confirm password',
  },
  errors: {
    passwordRequirements:
      'Password must be {{min}}–{{max}} characters and contain at least one uppercase letter, one lowercase letter, one number, and one special character.',
    passwordsMustMatch: 'Passwords must match.',
    sessionExpired: 'Your session has expired. Please sign in again.',
    updateFailed: 'Unable to update password.',
    updateFailedRetry: 'Unable to update password. Please try again.',
  },
  submit: 'Update password and continue',
  rules: {
    title: 'Password requirements',
    length: '{{min}}–{{max}} characters',
    uppercase: 'One uppercase letter',
    lowercase: 'One lowercase letter',
    number: 'One number',
    special: 'One special character',
  },
} as const;

declare module './catalogue.ts' {
  interface Texts {
    passwordChange: typeof enPasswordChange;
  }
}

export const passwordChangeTexts = addTexts('passwordChange', enPasswordChange);
