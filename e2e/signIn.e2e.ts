import { execFileSync } from 'node:child_process';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { signIn, signOut } from './testing/signIn.ts';
import { forget, newHome, startApplication, type Application } from './testing/startApplication.ts';

let home: string;
let application: Application;

beforeAll(async () => {
  home = await newHome();
  application = await startApplication(home);
});

afterAll(async () => {
  await application?.stop();
  await forget(home);
});

test('each refusal is told in its own words, and the form stays usable', async () => {
  const { window, person } = application;
  const partner = person('Managing Partner', 'Sharma');
  const refusals = [
    [{ ...partner, password: 'wrong' }, 'Invalid email or password.'],
    [
      person('deactivated'),
      'Your account has been deactivated. You cannot sign in until your firm administrator reactivates your access.',
    ],
    [
      person('no firm'),
      'This account is not linked to an active firm in Morvela. Ask your firm administrator for access.',
    ],
  ] as const;
  for (const [who, refusal] of refusals) {
    await signIn(window, who);
    await window.getByText(refusal).waitFor();
  }
  await signIn(window, partner);
  await window.getByRole('button', { name: 'Anjali Sharma' }).waitFor();
});

test('a restart keeps the person signed in', async () => {
  await application.stop();
  application = await startApplication(home);
  await application.window.getByRole('button', { name: 'Anjali Sharma' }).waitFor();
});

test('the next person at the same window sees nothing of the first', async () => {
  const { window, person } = application;
  await signOut(window, 'Anjali Sharma');
  const stranger = person('Managing Partner', 'Banerjee');
  await signIn(window, stranger);
  await window.getByRole('navigation').first().waitFor();
  await window.getByRole('button', { name: /^Sourav/ }).waitFor();
  expect(await window.content()).not.toContain('Anjali');
});

test('stopping leaves no process behind', async () => {
  await application.stop();
  const left = execFileSync('ps', ['-eo', 'args'], { encoding: 'utf8' })
    .split('\n')
    .filter(line => line.includes(home));
  expect(left).toEqual([]);
  application = await startApplication(home);
});
