import { expect, test } from 'vitest';
import { runningApplication } from './testing/runningApplication.ts';
import { openPage } from './testing/openPage.ts';
import { signIn } from './testing/signIn.ts';

const running = runningApplication();

test('a colleague is invited, gains and loses a right while working, and is out when deactivated', async () => {
  const { window, person, screens } = running.application;
  await signIn(window, person('Managing Partner', 'Sharma'));
  await window.getByText('User Management', { exact: true }).click();
  await window.getByRole('button', { name: 'Add User' }).click();
  await window.getByLabel('Full Name').fill('Tara Bose');
  await window.getByLabel('Email Address').fill('tara@sharmaiyer.example');
  await window.getByLabel('Phone Number').fill('9820011299');
  await window.getByRole('combobox', { name: 'Assign Role' }).click();
  await window.getByTitle('CA Employee', { exact: true }).click();
  await window.getByRole('dialog').getByRole('button', { name: 'Add User' }).click();
  const password = await window.getByRole('definition').last().innerText();
  await window.getByRole('button', { name: 'Done' }).click();

  const newcomer = await openPage(running.browser);
  await newcomer.goto(screens);
  await signIn(newcomer, { email: 'tara@sharmaiyer.example', password });
  await newcomer.getByLabel('New password').fill('Monsoon-2027');
  await newcomer.getByLabel('Confirm password').fill('Monsoon-2027');
  await newcomer.keyboard.press('Enter');
  await newcomer.getByRole('button', { name: 'Tara Bose' }).waitFor();
  const finances = newcomer.getByText('Finances', { exact: true });
  expect(await finances.count()).toBe(0);

  await window.getByText('tara@sharmaiyer.example').click();
  window.on('dialog', question => void question.accept());
  for (const [choice, isOpen] of [
    ['Grant', true],
    ['Default', false],
  ] as const) {
    await window.getByRole('button', { name: 'Manage Permissions' }).click();
    await window.getByRole('group', { name: 'Finances view' }).getByText(choice).click();
    await window.getByRole('button', { name: 'Save Permissions' }).click();
    await expect.poll(async () => (await finances.count()) > 0).toBe(isOpen);
  }

  await window.getByRole('button', { name: 'Deactivate User' }).click();
  await window.getByRole('button', { name: 'Deactivate', exact: true }).click();
  await newcomer.getByRole('heading', { name: 'Sign in to Morvela' }).waitFor();
});
