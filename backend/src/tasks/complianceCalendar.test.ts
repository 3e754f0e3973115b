import { expect, test } from 'vitest';
import { aClient, firmAtWork } from '../testing/aTask.ts';
import { deadlinesOf, type Taxpayer } from './complianceCalendar.ts';

const company: Taxpayer = {
  type: 'COMPANY',
  isGstRegistered: true,
  hasPan: true,
  cinOrLlpNumber: 'U17110MH2010PTC123456',
};
const filingsOf = (client: Taxpayer, from: string, to: string) =>
  deadlinesOf(client, from, to).map(({ dueDay, form, period }) => `${dueDay} ${form}: ${period}`);

test('clients owe what their registrations ask for, on the statutory days', () => {
  expect(filingsOf(company, '2026-04-01', '2026-05-31')).toEqual([
    '2026-04-11 GSTR-1: March 2026',
    '2026-04-20 GSTR-3B: March 2026',
    '2026-04-30 TDS payment: March 2026',
    '2026-05-07 TDS payment: April 2026',
    '2026-05-11 GSTR-1: April 2026',
    '2026-05-20 GSTR-3B: April 2026',
    '2026-05-31 TDS return (24Q, 26Q): Q4 FY 2025-26',
  ]);
  const shopkeeper: Taxpayer = {
    type: 'INDIVIDUAL',
    isGstRegistered: false,
    hasPan: true,
    cinOrLlpNumber: null,
  };
  expect(filingsOf(shopkeeper, '2026-04-01', '2027-03-31')).toEqual([
    '2026-06-15 Advance tax: Q1 FY 2026-27',
    '2026-07-31 Income tax return (ITR): FY 2025-26',
    '2026-09-15 Advance tax: Q2 FY 2026-27',
    '2026-12-15 Advance tax: Q3 FY 2026-27',
    '2027-03-15 Advance tax: Q4 FY 2026-27',
  ]);
  expect(filingsOf(company, '2027-01-01', '2031-12-31').filter(filing => filing.includes('DIR-3'))).toEqual([
    '2028-06-30 DIR-3 KYC of the directors: FY 2027-28',
    '2031-06-30 DIR-3 KYC of the directors: FY 2030-31',
  ]);
  const llp = { ...shopkeeper, hasPan: false, cinOrLlpNumber: 'AAB-1234' };
  expect(filingsOf(llp, '2026-04-01', '2026-12-31')).toEqual([
    '2026-05-30 LLP Form 11: FY 2025-26',
    '2026-10-30 LLP Form 8: FY 2025-26',
  ]);
});

test('a sync makes each deadline into one task, for whoever looks after the client', async () => {
  const { firm, people, assignee, reviewer } = await firmAtWork();
  const sync = (person: typeof assignee) => person.post('/tasks/sync-compliance-calendar');
  expect((await sync(assignee)).data).toMatchObject({ no_calendar: true, tasks_created: 0 });

  const client = await aClient(firm, {
    name: 'Nair Spices',
    gstRegistrationDate: '2020-01-01',
    assignedToUserId: assignee.id,
  });
  const answers = await Promise.all([sync(assignee), sync(people.managingPartner)]);
  const created = answers.map(({ data }) => data.tasks_created as number).sort((one, other) => one - other);
  expect(created).toEqual([0, expect.toSatisfy((count: number) => count >= 2)]);
  const { data } = await assignee.get('/tasks?source=CALENDAR');
  expect(data).toHaveLength(created[1] ?? 0);
  expect(data[0]).toMatchObject({
    clientName: client.name,
    assignedToUserId: assignee.id,
    reportedToUserId: reviewer.id,
    isAiGenerated: true,
  });
  expect((await assignee.get(`/tasks/${data[0].id}/source`)).data).toMatchObject({
    kind: 'CALENDAR',
    fields: expect.arrayContaining([{ label: 'Client', value: 'Nair Spices' }]),
  });
});
