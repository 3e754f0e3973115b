import { addTexts } from './catalogue.ts';

export const enAuth = {
  login: {
    title: 'Sign in to Morvela',
    subtitle: 'Enter your credentials to continue.',
    heroLabel: 'Morvela product highlights',
    eyebrow: 'assisted firm operations',
    heroTitle: 'One command center for every compliance promise.',
    heroSubtitle:
      'Review risk, convert messages into tasks, and keep partner attention on the work that can move penalties, revenue, and client trust today.',
    checkOne: 'GST, MCA, income tax and billing signals in one workspace',
    secureBadge: 'Secure desktop session',
    email: 'Email',
    password: 'Password',
    emailInvalid: 'Enter a valid email address.',
    passwordInvalid: 'Enter your password.',
    submit: 'Sign in',
    submitting: 'Signing in…',
    error: 'Unable to sign in. Check your credentials and try again.',
    sessionEnded: 'Your session has ended. Please sign in again.',
    sessionRevoked: 'Your access has been revoked. Please contact your administrator.',
    forgotLink: 'Forgot password?',
    or: 'or',
    google: 'Continue with Google',
    googleWaiting: 'Waiting for Google…',
    googleCancel: 'Cancel Google sign-in',
  },
  forgot: {
    title: 'Reset your password',
    subtitle: "Enter your Morvela account email. If it exists, we'll send a secure reset link.",
    email: 'Email',
    emailInvalid: 'Enter a valid email address.',
    submit: 'Send reset link',
    submitting: 'Sending…',
    back: 'Back to sign in',
    successTitle: 'Check your inbox',
    successBody:
      'If {{email}} is registered with Morvela, a password reset link has been sent. Please check your inbox (and spam folder). The link expires in 1 hour.',
    successHint: "Didn't receive an email? The address may not be registered, or check your spam folder.",
    resend: 'Resend link',
    error: 'Could not send the reset link right now. Please try again.',
    errorNotFound: 'No account found for this email address. Please check the address and try again.',
    errorRateLimit: 'Too many attempts. Please wait a minute and try again.',
  },
} as const;

declare module './catalogue.ts' {
  interface Texts {
    auth: typeof enAuth;
  }
}

export const authTexts = addTexts('auth', enAuth);
