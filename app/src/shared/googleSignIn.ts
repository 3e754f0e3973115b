/** How the host answers when the person cancelled, or refused consent on Google's page. */
export const GOOGLE_SIGN_IN_CANCELLED = 'Google sign-in was cancelled';
