import { chromium, type Browser, type Page } from 'playwright-core';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { patience } from '../scripts/lib/patience.ts';
import { openPage } from './testing/openPage.ts';
import { runningApplication } from './testing/runningApplication.ts';
import { signIn, signOut } from './testing/signIn.ts';

const running = runningApplication();

type Sound = { totalAudioEnergy?: number };
type Spy = { countOpen: () => number; countLines: () => number; energy: () => Promise<number> };

/** What is true of microphones and of sound, whatever the screens say. */
const spyOnSound = () => {
  const { mediaDevices } = navigator;
  const open = mediaDevices.getUserMedia.bind(mediaDevices);
  const tracks: MediaStreamTrack[] = [];
  mediaDevices.getUserMedia = async wanted => {
    const stream = await open(wanted);
    tracks.push(...stream.getTracks());
    return stream;
  };
  const lines: RTCPeerConnection[] = [];
  const Line = RTCPeerConnection;
  window.RTCPeerConnection = class extends Line {
    constructor(options?: RTCConfiguration) {
      super(options);
      lines.push(this);
    }
  };
  const energy = async () => {
    const reports = await Promise.all(lines.map(line => line.getStats()));
    const entries = reports.flatMap(report => Array.from(report.values() as Iterable<RTCStats & Sound>));
    return entries
      .filter(({ type }) => type === 'inbound-rtp')
      .reduce((total, { totalAudioEnergy = 0 }) => total + totalAudioEnergy, 0);
  };
  const countOpen = () => tracks.filter(track => track.readyState === 'live').length;
  const countLines = () => lines.filter(({ connectionState }) => connectionState !== 'closed').length;
  Object.assign(window, { countOpen, countLines, energy } satisfies Spy);
};

const openMicrophones = (page: Page) => page.evaluate(() => (window as unknown as Spy).countOpen());
const openLines = (page: Page) => page.evaluate(() => (window as unknown as Spy).countLines());
const energyIn = (page: Page) => page.evaluate(() => (window as unknown as Spy).energy());

/** A microphone of these browsers beeps each second. */
const hears = async (page: Page) => {
  const before = await energyIn(page);
  await page.waitForTimeout(1500);
  return (await energyIn(page)) - before > 0.01;
};

/** What is on its way already is still heard. */
const untilSilent = (page: Page | undefined) => expect.poll(() => hears(page!)).toBe(false);

const untilHeard = async (...pages: (Page | undefined)[]) => {
  await Promise.all(
    pages.map(page => expect.poll(() => hears(page!), { timeout: patience(40_000) }).toBe(true)),
  );
};

let browser: Browser;
let [anjali, imran, karthik]: Page[] = [];

const openWindow = async (...role: string[]) => {
  const page = await openPage(browser);
  await page.addInitScript(spyOnSound);
  await page.goto(running.application.screens);
  return enter(page, ...role);
};

/** The application's own window. */
const enterDesktop = async (...role: string[]) => {
  const { window } = running.application;
  await window.evaluate(spyOnSound);
  return enter(window, ...role);
};

const enter = async (page: Page, ...role: string[]) => {
  await signIn(page, running.application.person(...role, 'Sharma'));
  await page.getByRole('button', { name: 'Ask KIRU' }).waitFor();
  await page.evaluate(() => (location.hash = '/mdm'));
  return page;
};

const button = (page: Page | undefined, name: string) => page!.getByRole('button', { name, exact: true });
const openThread = (page: Page | undefined, name: string) =>
  page!.getByRole('button', { name }).first().click();

/** The call bar counts then. The time of somebody's arrival at work looks the same, and stands elsewhere. */
const untilConnected = (page: Page) =>
  page
    .locator('[aria-live=polite]')
    .filter({ hasText: /^\d\d:\d\d$/ })
    .waitFor();

const answer = async (caller: Page, called: Page) => {
  await button(caller, 'Start huddle').click();
  await button(called, 'Join').click();
  await untilConnected(caller);
  await untilConnected(called);
};

beforeAll(async () => {
  browser = await chromium.launch({
    executablePath: process.env.MORVELA_CHROMIUM,
    args: [
      '--use-fake-device-for-media-stream',
      '--use-fake-ui-for-media-stream',
      '--autoplay-policy=no-user-gesture-required',
      // Without this, it finds no way to itself on a machine with no network at all.
      '--allow-loopback-in-peer-connection',
    ],
  });
  [anjali, imran, karthik] = await Promise.all([
    openWindow('Managing Partner'),
    openWindow('CA Employee'),
    enterDesktop('Staff'),
  ]);
  await openThread(anjali, 'Imran Qureshi');
  await openThread(karthik, 'Imran Qureshi');
});
afterAll(() => browser?.close());

test('two colleagues hear each other, and the call bar says what happens to the sound', async () => {
  await answer(anjali!, imran!);
  await untilHeard(anjali, imran);

  await button(imran, 'Mute').click();
  await imran!.getByText("You're muted").waitFor();
  await anjali!.getByText('· Muted').waitFor();
  expect(await openMicrophones(imran!)).toBe(0);
  await untilSilent(anjali);
  await button(imran, 'Unmute').click();
  await button(imran, 'Mute').waitFor();
  await untilHeard(anjali);

  await button(karthik, 'Start huddle').click();
  await karthik!
    .getByText('Imran Qureshi is in another huddle. Send a message or try again later.')
    .waitFor();

  // Closing a window hangs up, and the other can leave too. Nobody speaks who has left while speaking.
  const speaking = anjali!.locator('.huddle-speaking[data-active=true]');
  await speaking.first().waitFor();
  await button(imran, 'Leave').click();
  await anjali!.getByText('Waiting for Imran Qureshi to join…').waitFor();
  expect(await speaking.count()).toBe(0);
  await button(anjali, 'Leave').click();
  await anjali!
    .getByText(/^Huddle ended · .*\d s$/)
    .first()
    .waitFor();
  expect(await Promise.all([openMicrophones(anjali!), openMicrophones(imran!)])).toEqual([0, 0]);
});

test('a call is declined, or given up before anybody answers, and no microphone or connection stays open', async () => {
  // A dialog that stands open hides no call.
  await button(imran, 'New message').click();
  await imran!.getByRole('dialog').waitFor();
  await button(anjali, 'Start huddle').click();
  await button(imran, 'Decline').click();
  await imran!.keyboard.press('Escape');
  await anjali!.getByText('Call declined').first().waitFor();
  await anjali!.getByText('Imran Qureshi declined your huddle').waitFor();

  // Faster than the connection.
  await button(anjali, 'Start huddle').click();
  await button(anjali, 'Leave').click();
  await anjali!.getByText("Imran Qureshi didn't answer").waitFor();
  await expect.poll(() => button(imran, 'Join').count()).toBe(0);
  await anjali!.waitForTimeout(1000);
  await expect.poll(() => openMicrophones(anjali!)).toBe(0);
  await expect.poll(() => openLines(anjali!)).toBe(0);
});

test('on the desktop, whoever closes the window hangs up, though its page lives on', async () => {
  await openThread(imran, 'Karthik');
  await answer(imran!, karthik!);
  await untilHeard(karthik, imran);
  await karthik!.close({ runBeforeUnload: true });
  await imran!.getByText(/^Waiting for Karthik/).waitFor();
  expect(await openMicrophones(karthik!)).toBe(0);
  await button(imran, 'Leave').click();
  // Nobody could call Imran before.
  await karthik!
    .getByText(/^Huddle ended/)
    .first()
    .waitFor();
  await button(karthik, 'Start huddle').waitFor();
});

test('a call goes on through a restart of the backend and at a second device, and ends with the session', async () => {
  await answer(anjali!, imran!);
  await running.restart();
  await untilHeard(imran, anjali);

  const phone = await openWindow('Managing Partner');
  await openThread(phone, 'Imran Qureshi');
  await button(phone, 'Join huddle').click();
  await anjali!.getByText('You joined this huddle from another window').waitFor();
  await untilConnected(phone);
  await untilHeard(phone, imran);
  expect(await openMicrophones(anjali!)).toBe(0);

  await phone.context().close();
  await imran!.getByText('Waiting for Anjali Sharma to join…').waitFor();
  await signOut(imran!, 'Imran Qureshi');
  expect(await openMicrophones(imran!)).toBe(0);
  await button(anjali, 'Start huddle').waitFor();
});

test('after a crash of the backend, whoever left meanwhile is in no call', async () => {
  imran = await openWindow('CA Employee');
  await answer(anjali!, imran);
  await running.crash(() => imran!.context().close());
  await anjali!.getByText('Waiting for Imran Qureshi to join…').waitFor();
  await button(anjali, 'Leave').click();
  await button(anjali, 'Start huddle').waitFor({ timeout: patience(45_000) });
});
