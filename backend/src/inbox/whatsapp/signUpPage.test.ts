import { runInNewContext } from 'node:vm';
import { expect, test } from 'vitest';
import { signUpPage } from './signUpPage.ts';
import { settings } from '../../settings.ts';

type Listener = (event: object) => void;
const FACEBOOK = 'https://www.facebook.com';

/** Runs the page's script until somebody has gone through Facebook's window, and answers where it leads. */
const walkThrough = (messages: { origin?: string; event: string; data?: object }[], code?: string) => {
  settings.whatsApp = {
    appId: '1',
    appSecret: '',
    signUpConfig: '2',
    verifyToken: '',
    url: 'https://cloud/v1',
  };
  const script = /<script>(.*)<\/script>/s.exec(signUpPage('secret'))?.[1] ?? '';
  const listeners = new Map<string, Listener>();
  const listen = (name: string, listener: Listener) => listeners.set(name, listener);
  const button = { dataset: { state: 'secret' }, focus: () => {}, addEventListener: listen };
  const ends: string[] = [];
  const page = {
    document: {
      querySelector: () => button,
      createElement: () => ({ addEventListener: () => {} }),
      head: { append: () => {} },
    },
    addEventListener: listen,
    location: { assign: (address: string) => ends.push(address) },
    setTimeout: (act: () => void) => act(),
    URLSearchParams,
    FB: {
      init: () => {},
      login: (done: Listener) => {
        for (const { origin = FACEBOOK, ...told } of messages)
          listeners.get('message')?.({
            origin,
            data: JSON.stringify({ type: 'WA_EMBEDDED_SIGNUP', ...told }),
          });
        done({ authResponse: code ? { code } : null });
      },
    },
  };
  const window = Object.assign(page, { window: page }) as typeof page & { fbAsyncInit?: () => void };
  runInNewContext(script, window);
  window.fbAsyncInit?.();
  listeners.get('click')?.({});
  return ends;
};

const DONE = 'FINISH_WHATSAPP_BUSINESS_APP_ONBOARDING';
const data = { waba_id: '42' };

test.each([
  ['a number of the app', [{ event: DONE, data }], 'a/b', 'waba_id=42&code=a%2Fb'],
  ['a new number', [{ event: 'FINISH', data }], 'a', 'error=new_number_not_supported&code=a'],
  ['cancelled', [{ event: 'CANCEL', data: { current_step: 'PHONE' } }], undefined, 'error=cancelled'],
  ['closed at once', [], undefined, 'error=cancelled'],
  ['failed', [{ event: 'CANCEL', data: { error_message: 'No' } }], undefined, 'error=failed'],
  ['told by a stranger', [{ origin: 'https://notfacebook.com', event: DONE, data }], 'a', 'error=failed'],
])('the sign-up page says how it ended: %s', (_how, messages, code, result) => {
  expect(walkThrough(messages, code)).toEqual([`signup/finish?state=secret&${result}`]);
});
