import { HR_REPORTS, type HrmsReport } from '@morvela/contract/hrReports';
import { expect, test } from 'vitest';
import { todayInIndia } from '../../firms/today.ts';
import type { TestPerson } from '../../testing/aFirm.ts';
import { aFirmWithHr } from '../../testing/aFirmWithHr.ts';

const run = (person: TestPerson, query: string) => person.get<HrmsReport>(`/hrms/reports?${query}`);

test('every report and every download hold the people whom somebody sees, and no others', async () => {
  const today = todayInIndia();
  const range = `from=${today}&to=${today}`;
  const firm = await aFirmWithHr();
  const hr = await firm.person('MANAGING_PARTNER', { name: 'Hema' });
  const grantedPermissions = ['hrms:reports:export'];
  const lead = await firm.person('PARTNER', { name: 'Lalit', grantedPermissions });
  const asha = await firm.person('STAFF', { name: 'Asha', reportsToUserId: lead.id });
  const bela = await firm.person('STAFF', { name: '=Bela' });
  const { data: tax } = await hr.post('/hrms/config/departments', { name: 'Tax' });
  await hr.put(`/hrms/employees/${bela.id}`, { departmentId: tax.id });
  for (const person of [hr, lead, asha, bela]) {
    const status = { userId: person.id, date: today, status: 'ABSENT', reason: 'Ill' };
    await hr.put('/hrms/attendance/record', status);
  }
  for (const report of HR_REPORTS) {
    const { status, data } = await run(lead, `report=${report}&${range}`);
    expect(status, `of ${report}`).toBe(200);
    expect(JSON.stringify(data.rows), `of ${report}`).not.toMatch(/Bela|Hema/);
    const file = await lead.get<string>(`/hrms/reports/export?report=${report}&${range}`);
    expect(file.data.trimEnd().split('\r\n'), `of ${report}`).toHaveLength(data.rows.length + 1);
  }
  const namesOf = async (person: TestPerson, query = '') =>
    (await run(person, `report=DAILY_ATTENDANCE&${range}&${query}`)).data.rows.map(
      ({ employee }) => employee,
    );
  expect(await namesOf(lead)).toEqual(['Asha', 'Lalit']);
  expect(await namesOf(hr, `departmentId=${tax.id}`)).toEqual(['=Bela']);
  expect(await namesOf(lead, `departmentId=${tax.id}`)).toEqual([]);
  // What people are called is never a formula.
  const file = await hr.get<string>(`/hrms/reports/export?report=EMPLOYEE_MASTER&departmentId=${tax.id}`);
  expect(file.data).toContain(",'=Bela,");

  expect(await run(asha, `report=EMPLOYEE_MASTER`)).toMatchObject({ status: 403 });
  expect((await run(hr, 'report=ABSENCE&from=&to=')).message).toBe('Choose a start and an end date.');
});
