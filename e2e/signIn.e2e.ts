import { execFile } from 'node:child_process';
import { join } from 'node:path';
import { promisify } from 'node:util';
import { expect, test } from 'vitest';
import { signIn, signOut } from './testing/signIn.ts';
import { runningApplication } from './testing/runningApplication.ts';

const running = runningApplication();
const execute = promisify(execFile);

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

/** What whoever looks after the service does, with the settings that the application runs with. */
const openFirm = async (...details: string[]) => {
  const command = join(import.meta.dirname, '../backend/src/newFirm.ts');
  const env = { ...process.env, XDG_DATA_HOME: join(running.home, 'data') };
  const { stdout } = await execute(process.execPath, [command, ...details], { env });
  const [, email = '', password = ''] = /Sign in: (\S+) \/ (\S+)/.exec(stdout) ?? [];
  return { email, password };
};

test('a new firm comes from its first sign-in to its dashboard in one go', async () => {
  const { window } = running.application;
  await signOut(window, 'Sourav Banerjee');
  await signIn(window, await openFirm('3S Advisors', 'Asha Rao', 'asha@3s.example'));
  await window.getByLabel('New password').fill('Monsoon-2027');
  await window.getByLabel('Confirm password').fill('Monsoon-2027');
  await window.keyboard.press('Enter');

  await window.getByLabel('Mobile Number').fill('9820011200');
  await window.getByLabel('Area of Expertise').click();
  await window.getByTitle('Audit', { exact: true }).click();
  await window.getByRole('button', { name: 'Done' }).click();
  await window.getByLabel('Firm/Proprietor PAN').fill('AAKFT4821M');
  await window.getByLabel('Legal Constitution').click();
  await window.getByTitle('Partnership', { exact: true }).click();
  await window.getByLabel('No', { exact: true }).check();
  await window.getByLabel('Address Line 1').fill('12 Mall Road');
  await window.getByLabel('PIN Code').fill('141001');
  await window.getByLabel('City').fill('Ludhiana');
  await window.getByLabel('State').fill('Punjab');
  await window.keyboard.press('Enter');
  await window.getByRole('button', { name: /^Complete KYC/ }).click();
  await window.getByRole('heading', { name: /^Good \w+, Asha/ }).waitFor();
});

test('stopping leaves no process behind', async () => {
  await running.application.stop();
  const left = async () => {
    const { stdout } = await execute('ps', ['-eo', 'args']);
    return stdout.split('\n').filter(line => line.includes(running.home));
  };
  // The browser's helpers end a moment after it.
  await expect.poll(left).toEqual([]);
});
