import { execFileSync } from 'node:child_process';
import { expect, test } from 'vitest';
import { signIn, signOut } from './testing/signIn.ts';
import { runningApplication } from './testing/runningApplication.ts';

const running = runningApplication();

test('each refusal is told in its own words, and the form stays usable', async () => {
  const { window, person } = running.application;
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
  await running.restart();
  await running.application.window.getByRole('button', { name: 'Anjali Sharma' }).waitFor();
});

test('the next person at the same window sees nothing of the first', async () => {
  const { window, person } = running.application;
  await signOut(window, 'Anjali Sharma');
  const stranger = person('Managing Partner', 'Banerjee');
  await signIn(window, stranger);
  await window.getByRole('navigation').first().waitFor();
  await window.getByRole('button', { name: /^Sourav/ }).waitFor();
  expect(await window.content()).not.toContain('Anjali');
});

test('stopping leaves no process behind', async () => {
  await running.application.stop();
  const left = () =>
    execFileSync('ps', ['-eo', 'args'], { encoding: 'utf8' })
      .split('\n')
      .filter(line => line.includes(running.home));
  // The browser's helpers end a moment after it.
  await expect.poll(left).toEqual([]);
});
