import type { TaskCategory } from '@morvela/contract/tasks';

export type PenaltyRule = {
  category: TaskCategory;
  /** What the titles of such filings name. */
  names: RegExp;
  law: string;
  reason: string;
  /** In rupees, for a filing that is late by so many days. None for interest, which follows from sums not known here. */
  fee?: (daysLate: number) => number;
};

const aDay =
  (rupees: number, atMost = Infinity) =>
  (daysLate: number) =>
    Math.min(rupees * daysLate, atMost);

/** So many times the normal fee of the registrar, depending on the delay. */
const slabs =
  (normalFee: number, ...steps: [upToDays: number, times: number][]) =>
  (daysLate: number) =>
    normalFee * (steps.find(([upToDays]) => daysLate <= upToDays)?.[1] ?? 0);

/**
 * What Indian law charges for late filings. The first rule that fits counts. Where an amount depends on turnover, capital or
 * income, it is that of the usual client, and the reason says so.
 */
const RULES: PenaltyRule[] = [
  {
    category: 'GST',
    names: /GSTR-?\s?9/i,
    law: 'Section 47(2) of the CGST Act; Notification 7/2023 – Central Tax',
    reason: '₹50 a day up to 0.04% of the turnover, for a turnover up to ₹5 crore',
    fee: aDay(50, 20_000),
  },
  {
    category: 'GST',
    names: /GSTR-?\s?(4|7)\b/i,
    law: 'Section 47 of the CGST Act; Notifications 21/2021 and 22/2021 – Central Tax',
    reason: '₹50 a day, at most ₹2,000',
    fee: aDay(50, 2000),
  },
  {
    category: 'GST',
    names: /GSTR-?\s?(1|3B)\b|GST return/i,
    law: 'Section 47(1) of the CGST Act; Notifications 19/2021 and 20/2021 – Central Tax',
    reason: '₹50 a day, at most ₹10,000; less for a turnover up to ₹5 crore or a nil return',
    fee: aDay(50, 10_000),
  },
  {
    category: 'GST',
    names: /payment|challan|CMP-?08|PMT-?06/i,
    law: 'Section 50 of the CGST Act',
    reason: 'Interest of 18% a year on the tax paid late',
  },
  {
    category: 'TDS',
    names: /return|statement|2[467]E?Q/i,
    law: 'Section 427 of the Income-tax Act, 2025; before, section 234E of the Act of 1961',
    reason: '₹200 a day, never more than the tax that the statement is about',
    fee: aDay(200),
  },
  {
    category: 'TDS',
    names: /payment|deposit|challan/i,
    law: 'Section 398 of the Income-tax Act, 2025; before, section 201(1A) of the Act of 1961',
    reason: 'Interest of 1.5% a month on the tax paid late',
  },
  {
    category: 'INCOME_TAX',
    names: /audit|3C[ABD]/i,
    law: 'Section 428(c) of the Income-tax Act, 2025',
    reason: '₹75,000 for a report up to a month late, then ₹1,50,000',
    fee: daysLate => (daysLate <= 30 ? 75_000 : 150_000),
  },
  {
    category: 'INCOME_TAX',
    names: /advance tax/i,
    law: 'Sections 424 and 425 of the Income-tax Act, 2025; before, sections 234B and 234C of the Act of 1961',
    reason: 'Interest of 1% a month on the instalment paid late',
  },
  {
    category: 'INCOME_TAX',
    names: /ITR|return/i,
    law: 'Section 428 of the Income-tax Act, 2025; before, section 234F of the Act of 1961',
    reason: '₹5,000, or ₹1,000 for an income up to ₹5 lakh',
    fee: () => 5000,
  },
  {
    category: 'MCA',
    names: /AOC-?4|MGT-?7/i,
    law: 'Section 403 of the Companies Act, 2013',
    reason: '₹100 a day, without a limit',
    fee: aDay(100),
  },
  {
    category: 'MCA',
    names: /DIR-?3/i,
    law: 'Companies (Registration Offices and Fees) Rules, 2014',
    reason: '₹5,000 for each director',
    fee: () => 5000,
  },
  {
    category: 'MCA',
    names: /LLP|Form (8|11)\b/i,
    law: 'Limited Liability Partnership (Amendment) Rules, 2022',
    reason: 'Up to 15 times the normal fee by the delay, for a small LLP with a contribution up to ₹5 lakh',
    fee: slabs(100, [15, 1], [30, 2], [60, 4], [90, 6], [180, 10], [Infinity, 15]),
  },
  {
    category: 'MCA',
    names: /ADT-?1|form|return/i,
    law: 'Companies (Registration Offices and Fees) Rules, 2014',
    reason: 'Up to 12 times the normal fee by the delay, for a capital up to ₹5 lakh',
    fee: slabs(300, [15, 1], [30, 2], [60, 4], [90, 6], [180, 10], [Infinity, 12]),
  },
  {
    category: 'LABOUR',
    names: /\bE?PF\b|\bESIC?\b|provident/i,
    law: 'Section 7Q of the EPF Act, 1952; regulation 31A of the ESI Regulations, 1950',
    reason: 'Interest of 12% a year on the contributions paid late',
  },
];

type Filing = { category: TaskCategory | null; title: string };

/** Work that names a filing without being one. */
export const isAboutAFiling = (title: string) =>
  /correct|revis|reply|refund|reconcil|mismatch|certificate/i.test(title);

export const findPenaltyRule = ({ category, title }: Filing) =>
  isAboutAFiling(title)
    ? undefined
    : RULES.find(rule => rule.category === category && rule.names.test(title));
