/*
 * Checks how grouped and single notices become one flat list: what is inherited, how days are
 * counted and where the list is cut.
 */
import type { ClientNotice } from '@morvela/contract/clients';
import { expect, test } from 'vitest';
import { flattenNotices } from './flattenNotices.ts';

/**
 * The smallest valid notice, with its id as reference; `rest` adds or overrides fields.
 */
const notice = (id: string, rest: Partial<ClientNotice> = {}): ClientNotice => ({
  id,
  portalType: 'INCOME_TAX',
  noticeRef: id,
  ...rest,
});

test('notices of a proceeding take from it what they do not say themselves', () => {
  // "n1" leaves authority and year to the proceeding, while "n2" has its own and a date that can't
  // be read.
  const proceeding = {
    id: 'g',
    portalType: 'INCOME_TAX' as const,
    proceedingName: 'Assessment',
    authority: 'Ward 3',
    assessmentYear: '2025-26',
    notices: [
      notice('n1', { responseDueOn: '2026-03-02T18:29:59.000Z', pdfUrl: 'https://files.example/n1' }),
      notice('n2', { authority: 'Ward 4', financialYear: '2023-24', responseDueOn: 'soon' }),
    ],
  };
  // From 2 March to 5 March is -3 whatever the time of day. "n2" keeps its own financial year
  // although the proceeding has an assessment year, and "n3" stands alone and inherits nothing.
  expect(flattenNotices([proceeding, notice('n3')], '2026-03-05')).toMatchObject([
    {
      ref: 'n1',
      authority: 'Ward 3',
      proceeding: 'Assessment',
      period: '2025-26',
      responseDueOn: '2026-03-02',
      daysToRespond: -3,
      documentUrl: 'https://files.example/n1',
    },
    { ref: 'n2', authority: 'Ward 4', period: '2023-24', daysToRespond: undefined },
    { ref: 'n3', authority: undefined, period: undefined },
  ]);
});

// The 15 notices sit in one group, so this shows that the limit counts notices and not the items
// received.
test('the brief lists twelve notices at most', () => {
  const many = Array.from({ length: 15 }, (_, index) => notice(`n${index}`));
  expect(flattenNotices([{ ...notice('g'), notices: many }], '2026-03-05')).toHaveLength(12);
});
