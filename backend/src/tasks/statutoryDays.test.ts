import { expect, test } from 'vitest';
import { statutoryDeadlineOf } from './statutoryDays.ts';

const TODAY = '2027-01-01';
const ITR = 'Income tax return (ITR)';

test.each([
  ['GSTR-3B', 'GSTR-3B — November 2026', '2026-12-20'],
  // Without a year, the latest that can be filed by now.
  ['GSTR-3B', 'gstr3b dec', '2027-01-20'],
  ['TDS return (24Q, 26Q)', 'tds return q3', '2027-01-31'],
  ['TDS return (24Q, 26Q)', '26Q for Q1 FY 2026-27', '2026-07-31'],
  ['GSTR-9 annual return', 'GSTR-9 for 2025-26', '2026-12-31'],
  [ITR, 'AY 2026-27', '2026-07-31', 'INDIVIDUAL'],
  [ITR, 'FY 2025-26', '2026-10-31', 'COMPANY'],
  // Companies and others file on different days.
  [ITR, 'FY 2025-26', undefined],
  ['GSTR-3B', 'GSTR-3B of Deccan Tools', undefined],
] as const)('%s of “%s” is due by law on %s', (form, text, day, type?) => {
  expect(statutoryDeadlineOf(form, text, TODAY, type)?.dueDay).toBe(day);
});
