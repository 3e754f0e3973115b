import { chromium, type Browser, type Page, type Route } from 'playwright-core';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { openPage } from './testing/openPage.ts';
import { runningApplication } from './testing/runningApplication.ts';
import { signIn, signOut } from './testing/signIn.ts';

const running = runningApplication();

/** A provider of the tests' own: what it hears while somebody speaks, if it hears anything, and what of the whole. */
const provider = { live: '' as string | undefined, text: '' as string | undefined };

const openMicrophones = () =>
  page.evaluate(() => (window as unknown as { countOpen: () => number }).countOpen());

/** The sign of an open microphone is what people see; this is what is true. */
const countMicrophones = () => {
  const { mediaDevices } = navigator;
  const open = mediaDevices.getUserMedia.bind(mediaDevices);
  const tracks: MediaStreamTrack[] = [];
  mediaDevices.getUserMedia = async wanted => {
    const stream = await open(wanted);
    tracks.push(...stream.getTracks());
    return stream;
  };
  const countOpen = () => tracks.filter(track => track.readyState === 'live').length;
  Object.assign(window, { countOpen });
};

const answer = (route: Route, data: object) =>
  route.fulfill({ headers: { 'access-control-allow-origin': '*' }, json: { data } });

let browser: Browser;
let page: Page;
let recording: Buffer | null = null;

beforeAll(async () => {
  browser = await chromium.launch({
    executablePath: process.env.MORVELA_CHROMIUM,
    // Its microphone hears a beep each second.
    args: ['--use-fake-device-for-media-stream', '--use-fake-ui-for-media-stream'],
  });
  page = await openPage(browser);
  await page.addInitScript(countMicrophones);
  await page.route('**/transcribe/session', route =>
    provider.live === undefined ? route.abort() : answer(route, { token: 'ek_test' }),
  );
  await page.route('**/attachments/transcribe', route => {
    recording = route.request().postDataBuffer();
    return provider.text === undefined ? route.abort() : answer(route, { text: provider.text });
  });
  await page.routeWebSocket(/v1\/realtime/, socket => {
    const tell = (event: object) => socket.send(JSON.stringify(event));
    tell({ type: 'session.created', session: { type: 'transcription' } });
    const words = provider.live?.split(/(?= )/) ?? [];
    socket.onMessage(() => {
      const delta = words.shift();
      if (delta) tell({ type: 'conversation.item.input_audio_transcription.delta', item_id: 'a', delta });
    });
  });

  await page.goto(running.application.screens);
  await signIn(page, running.application.person('Managing Partner', 'Sharma'));
  // The dashboard's question would take the keyboard from whoever speaks.
  await page.getByRole('menuitem', { name: 'Settings', exact: true }).click();
  // What listens for Space comes with the panel's code.
  await page.getByRole('button', { name: 'Ask KIRU' }).click();
  await page.getByRole('textbox', { name: 'Message' }).waitFor();
  await page.getByRole('button', { name: 'Close KIRU' }).first().click();
});
afterAll(() => browser?.close());

const question = () => page.getByRole('textbox', { name: 'Question for KIRU' });

/** The wave of the prompt stands this high once something is loud enough for speech. */
const isHeard = () =>
  [...document.querySelectorAll<HTMLElement>('dialog [style*=scaleY]')].some(
    ({ style }) => Number(/[\d.]+/.exec(style.transform)?.[0]) > 0.26,
  );

/** Holds Space, on no control, for as long as it takes to hear a beep. */
const speak = async (...shown: string[]) => {
  // Whatever became of the last question.
  await page.keyboard.up('Space');
  await page.keyboard.press('Escape');
  await page.evaluate(() => (document.activeElement as HTMLElement).blur());
  await page.keyboard.down('Space');
  for (const text of shown) await page.getByText(text).waitFor();
  expect(await openMicrophones()).toBe(1);
  await page.waitForTimeout(1000);
  await page.waitForFunction(isHeard);
};

test('a question is spoken from any screen: its words show at once, and it is asked', async () => {
  Object.assign(provider, { live: 'What is due', text: 'What is due today?' });
  await speak('Listening…', 'What is due');
  await page.keyboard.up('Space');
  await expect.poll(() => question().inputValue()).toBe('What is due today?');
  expect(await openMicrophones()).toBe(0);
  expect(String(recording)).toContain('RIFF');

  await page.keyboard.press('Enter');
  const messages = page.getByRole('region', { name: 'Chat messages' });
  await messages.getByText('What is due today?').waitFor();
  const field = page.getByRole('textbox', { name: 'Message' });
  await field.pressSequentially('a b');
  expect(await field.inputValue()).toBe('a b');
  await page.getByRole('button', { name: 'Close KIRU' }).first().click();
});

test.each([
  { live: 'Half a quest', message: 'Could not finish transcription' },
  { live: undefined, message: 'Could not transcribe your recording' },
])('a broken provider costs no word that was shown: $live', async ({ live, message }) => {
  Object.assign(provider, { live, text: undefined });
  await speak(live ?? 'Live text unavailable');
  await page.keyboard.up('Space');
  await page.getByText(message).waitFor();
  await expect.poll(() => question().inputValue()).toBe(live ?? '');
  expect(await openMicrophones()).toBe(0);
});

test('the microphone closes when the window is left or somebody signs out, and a refused one is no riddle', async () => {
  provider.live = '';
  await speak('Listening…');
  await page.evaluate(() => dispatchEvent(new Event('blur')));
  await expect.poll(openMicrophones).toBe(0);
  await page.keyboard.up('Space');
  await page.getByRole('button', { name: 'Close voice prompt' }).click();

  await page.getByRole('button', { name: 'Ask KIRU' }).click();
  const dictate = page.getByRole('button', { name: 'Start dictation' });
  await page.evaluate(() => {
    const { mediaDevices } = navigator;
    const open = mediaDevices.getUserMedia.bind(mediaDevices);
    mediaDevices.getUserMedia = () => {
      mediaDevices.getUserMedia = open;
      return Promise.reject(new DOMException('', 'NotAllowedError'));
    };
  });
  await dictate.click();
  await page.getByText('Could not start the microphone.').waitFor();
  await dictate.click();
  await page.getByText('Listening…').waitFor();
  expect(await openMicrophones()).toBe(1);
  await signOut(page, 'Anjali Sharma');
  expect(await openMicrophones()).toBe(0);
});
