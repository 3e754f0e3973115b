import { once } from 'node:events';
import { createServer, type Server } from 'node:http';
import type { AddressInfo } from 'node:net';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { signIn } from './testing/signIn.ts';
import { runningApplication } from './testing/runningApplication.ts';

const running = runningApplication();
let sender: Server;
const askedOfSender: string[] = [];

beforeAll(async () => {
  sender = createServer(({ url = '' }, answer) => {
    askedOfSender.push(url);
    answer.end();
  }).listen(0, '127.0.0.1');
  await once(sender, 'listening');
});

afterAll(() => void sender.close());

/** Every way in which a mail might run something or tell its sender that it was read. */
const hostileMail = (origin: string) => `<html><head>
<style>@import url(${origin}/style); h1 { color: teal; background: url(${origin}/background) }</style>
<link rel="stylesheet" href="${origin}/link"><meta http-equiv="refresh" content="0;url=${origin}/refresh">
</head><body onload="fetch('${origin}/onload')" title="</head><img src=x onerror=fetch('${origin}/title')>">
<h1>Scrutiny notice</h1><script>fetch('${origin}/script')</script>
<svg><script>fetch('${origin}/svg')</script></svg><img src="${origin}/pixel"><img src="x" onerror="fetch('${origin}/onerror')">
<iframe src="${origin}/frame"></iframe><object data="${origin}/object"></object><video src="${origin}/video"></video>
<p style="height: 1500px">Reply within a week.</p></body></html>`;

test('a mail is shown whole, runs nothing and tells its sender nothing', async () => {
  const { window, person } = running.application;
  const origin = `http://127.0.0.1:${(sender.address() as AddressInfo).port}`;
  const answers = {
    'mail-task': { id: 'mail-task', title: 'Answer the notice', sourceRef: { kind: 'EMAIL' } },
    'mail-task/history': [],
    'mail-task/source': {
      kind: 'EMAIL',
      subject: 'Notice',
      from: 'office@sender.example',
      date: '2027-01-01T10:00:00Z',
      body: hostileMail(origin),
      isHtml: true,
    },
  };
  for (const [path, data] of Object.entries(answers)) {
    const headers = { 'access-control-allow-origin': '*' };
    await window.route(`**/api/tasks/${path}`, route => route.fulfill({ headers, json: { data } }));
  }

  await signIn(window, person('Managing Partner', 'Sharma'));
  await window.getByRole('button', { name: 'Anjali Sharma' }).waitFor();
  await window.evaluate(() => location.assign('#/task-triage/mail-task'));
  await window.getByRole('button', { name: 'View source →' }).click();
  const mail = window.getByTitle('Original message');
  await mail.contentFrame().getByRole('heading', { name: 'Scrutiny notice' }).waitFor();

  // Only our own script in the frame can tell how tall the mail is.
  await expect.poll(async () => (await mail.boundingBox())?.height).toBeGreaterThan(1500);
  expect(askedOfSender).toEqual([]);
});
