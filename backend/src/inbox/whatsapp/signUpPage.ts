import { createHash } from 'node:crypto';
import { html } from '../../http/html.ts';
import { page, PAGE_STYLE } from '../../http/page.ts';
import { settings } from '../../settings.ts';

/**
 * Facebook tells the account by a message to the window and the code by a call, in any order. What it ends with goes to
 * the backend, which leads on to the address that the host waits for.
 */
const SCRIPT = `
const button = document.querySelector('button');
const problem = document.querySelector('[role=alert]');
const { app, config, version, state } = button.dataset;
let found;

const end = result => location.assign('signup/finish?' + new URLSearchParams({ state, ...result }));

addEventListener('message', ({ origin, data }) => {
  if (!/^https:\\/\\/([a-z]+\\.)?facebook\\.com$/.test(origin)) return;
  let told;
  try {
    told = JSON.parse(data);
  } catch {
    return;
  }
  if (told?.type !== 'WA_EMBEDDED_SIGNUP') return;
  const { waba_id, phone_number_id, error_message } = told.data ?? {};
  if (told.event === 'FINISH_WHATSAPP_BUSINESS_APP_ONBOARDING')
    found = { waba_id, ...(phone_number_id && { phone_number_id }) };
  else if (told.event.startsWith('FINISH')) found = { error: 'new_number_not_supported' };
  else found = { error: told.event === 'CANCEL' && !error_message ? 'cancelled' : 'failed' };
});

const signUp = () => {
  button.disabled = true;
  FB.login(
    ({ authResponse }) => {
      const code = authResponse?.code;
      const tell = () => end(found ? { ...found, ...(code && { code }) } : { error: code ? 'failed' : 'cancelled' });
      setTimeout(tell, found ? 0 : 3000);
    },
    {
      config_id: config,
      response_type: 'code',
      override_default_response_type: true,
      extras: { version: 'v4', featureType: 'whatsapp_business_app_onboarding', setup: {} },
    },
  );
};

window.fbAsyncInit = () => {
  FB.init({ appId: app, version, xfbml: false, cookie: false });
  button.disabled = false;
  button.focus();
  button.addEventListener('click', signUp);
};
const kit = document.createElement('script');
kit.src = 'https://connect.facebook.net/en_US/sdk.js';
kit.crossOrigin = 'anonymous';
kit.addEventListener('error', () => (problem.hidden = false));
document.head.append(kit);
`;

const SCRIPT_HASH = createHash('sha256').update(SCRIPT).digest('base64');
const FACEBOOK = 'https://*.facebook.com https://*.facebook.net';

export const SIGN_UP_HEADERS = {
  'content-type': 'text/html; charset=utf-8',
  'content-security-policy': `default-src 'none'; script-src 'sha256-${SCRIPT_HASH}' https://connect.facebook.net; style-src ${PAGE_STYLE}; connect-src ${FACEBOOK}; frame-src ${FACEBOOK}; img-src ${FACEBOOK} data:; frame-ancestors 'none'; base-uri 'none'; form-action 'none'`,
  // Facebook has to see which site asks, but not the secret in the address.
  'referrer-policy': 'strict-origin',
  'cache-control': 'no-store',
};

export const signUpPage = (state: string) => {
  const { appId, signUpConfig, url } = settings.whatsApp;
  return page(
    'Connect WhatsApp Business',
    html`<p>
        Facebook asks you to sign in and to confirm the number that your firm uses in the WhatsApp Business
        app.
      </p>
      <p class="problem" role="alert" hidden>
        Facebook could not be reached. Check your internet connection, close this window and try again.
      </p>
      <button
        disabled
        data-app="${appId ?? ''}"
        data-config="${signUpConfig ?? ''}"
        data-version="${url.split('/').at(-1) ?? ''}"
        data-state="${state}"
      >
        Continue with Facebook
      </button>`,
    SCRIPT,
  );
};

export const expiredPage = () =>
  page(
    'Please start again',
    html`<p>This sign-up has expired. Close this window and connect the number again.</p>`,
  );
