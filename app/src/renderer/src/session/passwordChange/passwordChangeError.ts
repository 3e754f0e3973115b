import type { TFunction } from 'i18next';
import { refusalText } from '../refusalText.ts';

/** The server refused the password itself, not the request. */
export const isPasswordRejected = (error: unknown) => (error as { status?: unknown } | null)?.status === 400;

export const getPasswordChangeError = (error: unknown, t: TFunction<'passwordChange'>): string =>
  refusalText(error, t('errors.updateFailed')) ??
  ((error as { message?: string } | null)?.message || t('errors.updateFailedRetry'));
