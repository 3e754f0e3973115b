import { type ApiError, apiErrorMessage } from '../requests/apiErrors.ts';

type FieldError = { field: 'phone' | 'email'; message: string };

/** What a client's record cannot share with another one, and the form should point at. */
export const apiFieldError = (error: unknown): FieldError | undefined => {
  if ((error as Partial<ApiError> | undefined)?.status !== 409) return undefined;
  const message = apiErrorMessage(error, '');
  if (/phone number/i.test(message)) return { field: 'phone', message };
  return /user or client with this email/i.test(message) ? { field: 'email', message } : undefined;
};
