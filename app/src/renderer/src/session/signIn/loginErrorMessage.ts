import { NoActiveFirmError } from '../NoActiveFirmError.ts';
import { refusalText, STRANGER } from '../refusalText.ts';

const NOT_AUTHORIZED_MESSAGE =
  'You are not an authorized user of this app. Please contact your administrator for access.';
const WRONG_CREDENTIALS = 'Invalid email or password.';

const PROVIDER_MESSAGES = new Map([
  // One message for all four: a sign-in page must not tell who has an account.
  ['auth/invalid-credential', WRONG_CREDENTIALS],
  ['auth/user-not-found', WRONG_CREDENTIALS],
  ['auth/wrong-password', WRONG_CREDENTIALS],
  ['auth/invalid-email', WRONG_CREDENTIALS],
  ['auth/admin-restricted-operation', NOT_AUTHORIZED_MESSAGE],
  ['auth/user-disabled', 'This account is disabled. Please contact your firm administrator.'],
  ['auth/too-many-requests', 'Too many login attempts. Please wait a moment and try again.'],
  [
    'auth/configuration-not-found',
    'Morvela and its identity project are not set up for each other. Please tell whoever looks after Morvela.',
  ],
  ['auth/network-request-failed', 'Network error while contacting Firebase. Please check your connection.'],
]);

/** The one line that tells why a sign-in failed. */
export const getLoginErrorMessage = (error: unknown): string => {
  if (error instanceof NoActiveFirmError) return error.message;
  const code = (error as { code?: string } | null)?.code ?? '';
  const reason = error instanceof Error ? error.message : '';
  const refusal = refusalText(error, 'Morvela API rejected this login.');
  if (refusal === STRANGER) return NOT_AUTHORIZED_MESSAGE;
  return (
    PROVIDER_MESSAGES.get(code) ??
    // The host's reasons why Google let nobody in are written for the person.
    (reason.startsWith('Google') ? reason : undefined) ??
    refusal ??
    'Unable to sign in right now. Please try again.'
  );
};
