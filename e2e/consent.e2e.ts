import { afterAll, beforeAll, expect, test } from 'vitest';
import { startProvider } from './testing/provider.ts';
import { forget, newHome, startApplication, type Application } from './testing/startApplication.ts';
import { startSystemBrowser } from './testing/systemBrowser.ts';

const PARTNER = 'anjali@sharmaiyer.example';
const LOOPBACK_REDIRECT = 'http://127.0.0.1:42813/oauth/callback';

let home: string;
let application: Application;
let provider: Awaited<ReturnType<typeof startProvider>>;
let browser: Awaited<ReturnType<typeof startSystemBrowser>>;

beforeAll(async () => {
  home = await newHome();
  provider = await startProvider(PARTNER);
  browser = await startSystemBrowser(home, [provider.trustOption]);
  application = await startApplication(home);
});

afterAll(async () => {
  await application?.stop();
  await browser?.close();
  provider?.close();
  await forget(home);
});

test('a person signs in with the Google account of their browser', async () => {
  const { window } = application;
  const google = window.getByRole('button', { name: 'Continue with Google' });
  await google.click();
  await browser.showNext();
  await browser.page.getByRole('link', { name: 'Cancel' }).click();
  await browser.page.getByRole('heading', { name: 'Sign-in was not completed' }).waitFor();

  await google.click();
  await browser.showNext();
  await browser.page.getByRole('link', { name: `Continue as ${PARTNER}` }).click();
  await browser.page.getByRole('heading', { name: 'Google sign-in received' }).waitFor();
  await window.getByRole('button', { name: 'Anjali Sharma' }).waitFor();
});

test('a mailbox is connected in the browser of the system', async () => {
  const consent = provider.consent(LOOPBACK_REDIRECT);
  // Other tests on this machine may have the port, or a connection that the system lent it to.
  const result = application.window.evaluate(`(async () => {
    for (;;) {
      const result = await api.oauth.openBrowser('${consent}');
      if (!/is in use/.test(result.error)) return result;
      await new Promise(resolve => setTimeout(resolve, 250));
    }
  })()`);
  await browser.showNext();
  await browser.page.getByRole('link', { name: `Continue as ${PARTNER}` }).click();
  await browser.page.getByRole('heading', { name: 'Sign-in received' }).waitFor();
  expect(await result).toEqual({
    success: true,
    callbackUrl: `${LOOPBACK_REDIRECT}?code=code+of+anjali%40sharmaiyer.example&state=state-1`,
  });
});

test('a mailbox is connected in a window of its own, which asks nothing of the redirect', async () => {
  const { window } = application;
  const redirect = `${provider.origin}/redirect`;
  const opened = window.context().waitForEvent('page');
  const result = window.evaluate(`api.oauth.openWindow('${provider.consent(redirect)}', '${redirect}')`);
  const page = await opened;
  const click = page.getByRole('link', { name: `Continue as ${PARTNER}` }).click();
  // The window may be gone before the click is told to be over.
  await click.catch((error: unknown) => {
    if (!page.isClosed()) throw error;
  });
  expect(await result).toEqual({
    success: true,
    callbackUrl: `${redirect}?code=code+of+anjali%40sharmaiyer.example&state=state-1`,
  });
  expect(provider.requested).not.toContain('/redirect');
});
