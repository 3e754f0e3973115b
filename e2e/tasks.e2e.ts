import type { Page } from 'playwright-core';
import { expect, test } from 'vitest';
import { openPage } from './testing/openPage.ts';
import { signIn } from './testing/signIn.ts';
import type { Person } from './testing/startApplication.ts';
import { runningApplication } from './testing/runningApplication.ts';
import { watchTheme } from './testing/themeWatch.ts';

const TITLE = 'Tax audit of सूर्योदय टेक्सटाइल्स';

const running = runningApplication();

test('a task goes from the manager to the assignee, back and forth, and ends with a paid invoice', async () => {
  const { window: manager, screens, person } = running.application;
  const assignee = await openPage(running.browser);
  await assignee.goto(screens);
  const listUnthemed = [await watchTheme(manager), await watchTheme(assignee)];
  await openTasks(manager, person('Managing Partner', 'Sharma'));
  await openTasks(assignee, person('CA Employee', 'Sharma'));

  await createTask(manager);
  // The list that the assignee has open already.
  await assignee.getByText(TITLE).click();
  // The manager's own list begins with more urgent work.
  await manager.getByPlaceholder('Search tasks').fill(TITLE);
  await manager.getByText(TITLE).click();

  await choose(assignee, 'Status', 'In Progress');
  await manager.getByText('Status changed from Not Started to In Progress').waitFor();
  await assignee.getByPlaceholder('internal note').fill('The ledgers are in.');
  await press(assignee, 'Post');
  await manager.getByText('The ledgers are in.', { exact: true }).waitFor();
  const file = { name: 'ledger.csv', mimeType: 'text/csv', buffer: Buffer.from('Cash,500') };
  await assignee.locator('input[type=file]').setInputFiles(file);
  await manager.getByText('ledger.csv').first().waitFor();

  await submitForReview(assignee);
  await press(manager, 'Return for Rework');
  await manager.getByLabel('What needs to change?').fill('The confirmation of the bank is missing.');
  await press(manager, 'Return to Assignee');
  await assignee.getByText('The confirmation of the bank is missing.').waitFor();

  await submitForReview(assignee);
  await press(manager, 'Approve');
  await press(manager, 'Confirm & Close Task');
  await manager.waitForURL(/finances/);
  await assignee.getByText('Task Closed').waitFor();

  await press(assignee, 'Show 4 more');
  const timeline = async () => {
    const text = await assignee.locator('section', { hasText: 'Timeline & Activity' }).innerText();
    return text.split('\n').filter(line => /Anjali|Imran/.test(line));
  };
  await expect
    .poll(timeline)
    .toEqual([
      'Status changed from Done to Closed · Anjali Sharma',
      'Review approved · Anjali Sharma',
      'Submitted for review · Imran Qureshi',
      'Returned for rework · Anjali Sharma',
      'Submitted for review · Imran Qureshi',
      'Uploaded attachment: ledger.csv · Imran Qureshi',
      'Added comment: "The ledgers are in." · Imran Qureshi',
      'Status changed from Not Started to In Progress · Imran Qureshi',
      'Anjali Sharma created task',
    ]);
  for (const list of listUnthemed) expect(await list()).toEqual([]);

  await manager.getByRole('row').filter({ hasText: TITLE }).click();
  await press(manager, 'Send to Client');
  await press(manager, 'Record Payment');
  // A click that comes within the moment in which the dialog opens goes to the PDF below it.
  await manager.getByRole('button', { name: 'Mark as paid', exact: true }).press('Enter');
  await manager.getByText('₹0 — Settled').waitFor();
  await expect.poll(() => manager.getByTitle('Tax Invoice').getAttribute('src')).toContain('.pdf');
});

const openTasks = async (page: Page, person: Person) => {
  await signIn(page, person);
  await page.getByRole('navigation').first().waitFor();
  // Past the dashboard, which asks some people to check in, depending on the hour.
  await page.evaluate(`location.hash = '/task-triage'`);
  await page.getByRole('table').first().waitFor();
};

const press = (page: Page, name: string) => page.getByRole('button', { name, exact: true }).click();

const choose = async (page: Page, field: string, option: string) => {
  await page.getByRole('combobox', { name: field }).click();
  // Only what is near is drawn of a long list.
  await page.keyboard.type(option);
  await page.getByTitle(option).last().click();
};

const createTask = async (page: Page) => {
  await press(page, 'New Task');
  await page.getByLabel('Task Title').fill(TITLE);
  await choose(page, 'Client', 'Kaveri Spices Private Limited');
  await choose(page, 'Category', 'Income Tax');
  await page.getByLabel('Due Date').fill('31-03-2099');
  await page.keyboard.press('Enter');
  await choose(page, 'Financial Year', 'FY 2026-27');
  await choose(page, 'Assign To', 'Imran Qureshi');
  await choose(page, 'Service', 'Tax audit');
  await page.getByRole('button', { name: 'Create Task' }).dblclick();
  await page.getByRole('dialog').waitFor({ state: 'hidden' });
};

const submitForReview = async (page: Page) => {
  await press(page, 'Submit for Review');
  await press(page, 'Confirm');
};
