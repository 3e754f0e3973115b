import { inArray } from 'drizzle-orm';
import type { Tx } from '../database/database.ts';
import { knowledgeDocuments, knowledgeRelations } from '../knowledgebase/knowledgeTables.ts';

type Plan = Omit<typeof knowledgeDocuments.$inferInsert, 'id'>;

const INCOME_TAX = { sourceLabel: 'Income Tax Department', url: 'https://www.incometax.gov.in/' };
const GST = { sourceLabel: 'Central Board of Indirect Taxes and Customs', url: 'https://www.cbic.gov.in/' };
const MCA = { sourceLabel: 'Ministry of Corporate Affairs', url: 'https://www.mca.gov.in/' };

/** A few recent changes of the law, shortened. */
const DOCUMENTS: Plan[] = [
  {
    ...INCOME_TAX,
    category: 'act',
    title: 'The Income-tax Act, 2025 takes the place of the Act of 1961',
    reference: 'Income-tax Act, 2025',
    publishedDay: '2025-08-21',
    effectiveDay: '2026-04-01',
    aiSummary:
      'The new Act applies from 1 April 2026. It speaks of one “tax year” in place of previous year and assessment year, and renumbers every section.',
    aiKeyPoints: [
      'Returns for the financial year 2025-26 still follow the Act of 1961.',
      'Forms, challans and engagement letters need the new section numbers.',
    ],
    content: `The Act received the President’s assent on 21 August 2025 and applies from **1 April 2026**.

| Subject | Act of 1961 | Act of 2025 |
|---|---|---|
| Late statement of TDS | 234E | 427 |
| Late return of income | 234F | 428 |
| Late or short advance tax | 234B, 234C | 424, 425 |`,
  },
  {
    ...INCOME_TAX,
    category: 'notification',
    title: 'Late tax audit reports cost a fixed fee',
    reference: 'Finance Bill, 2026',
    publishedDay: '2026-02-01',
    effectiveDay: '2026-04-01',
    aiSummary:
      'A fee replaces the penalty that the officer could waive: ₹75,000 for a report up to a month late, ₹1,50,000 after that.',
    aiKeyPoints: ['The fee does not depend on turnover.', 'A reasonable cause no longer helps.'],
    content: `Section 428 of the Income-tax Act, 2025 gains a clause (c) for accounts that are not audited, or whose report is not furnished, in time.

- up to one month late: **₹75,000**
- later: **₹1,50,000**

The penalty of 0.5% of the turnover, at most ₹1,50,000, goes.`,
  },
  {
    ...INCOME_TAX,
    category: 'notification',
    title: 'More time for returns of business without an audit',
    reference: 'Union Budget 2026-27',
    publishedDay: '2026-02-01',
    aiSummary: 'Small taxpayers with business income may file their returns until 31 August.',
    content: null,
  },
  {
    ...INCOME_TAX,
    category: 'notification',
    title: 'Capital gains accounts go electronic',
    reference: 'Capital Gains Accounts (Second Amendment) Scheme, 2025',
    publishedDay: '2025-11-19',
    effectiveDay: '2025-11-19',
    aiSummary:
      'Deposits may be made electronically, more banks hold such accounts, and from 1 April 2027 they are closed only electronically.',
    aiKeyPoints: ['Closing an account will need a digital signature or a verification code.'],
    content: `The scheme of 1988 now admits **electronic deposits** and covers section 54GA.

From 1 April 2027 an account is closed electronically, with a digital signature or an electronic verification code.`,
  },
  {
    ...GST,
    category: 'notification',
    title: 'Quick GST registration for small suppliers',
    reference: 'Notification 18/2025 – Central Tax',
    publishedDay: '2025-10-31',
    effectiveDay: '2025-11-01',
    aiSummary:
      'Rules 9A and 14A let the system itself register applicants of low risk, and small suppliers to businesses, within three working days.',
    aiKeyPoints: [
      'Rule 14A is for an output tax of at most ₹2.5 lakh a month on supplies to registered persons.',
    ],
    content: `The Central Goods and Services Tax (Fourth Amendment) Rules, 2025 insert

1. **rule 9A**: electronic registration within three working days for applicants whom data analysis finds to be of low risk;
2. **rule 14A**: a simpler registration for those who expect to owe at most ₹2.5 lakh a month on supplies to registered persons.`,
  },
  {
    ...GST,
    category: 'circular',
    title: 'Who decides GST demands from 2024-25 on',
    reference: 'Circular 254/11/2025-GST',
    publishedDay: '2025-10-27',
    effectiveDay: '2025-10-27',
    aiSummary: 'The circular names the proper officers for sections 74A, 75(2) and 122 of the CGST Act.',
    content: null,
  },
  {
    ...GST,
    category: 'notification',
    title: 'Tobacco is taxed at 40% on its retail price',
    reference: 'Notifications 19/2025 and 20/2025 – Central Tax',
    publishedDay: '2025-12-31',
    effectiveDay: '2026-02-01',
    aiSummary:
      'From 1 February 2026 the rate of 28% with cess gives way to 40%, and the value follows from the retail sale price. Biris are taxed at 18%.',
    aiKeyPoints: [
      'Rule 31D says how the value is worked out.',
      'Invoices and masters of traders need new rates.',
    ],
    content: `| Goods | Until 31 January 2026 | From 1 February 2026 |
|---|---|---|
| Pan masala, cigarettes, chewing tobacco | 28% and cess | 40% |
| Biris | 28% | 18% |`,
  },
  {
    ...GST,
    category: 'notification',
    title: 'Late fees for GST annual returns follow the turnover',
    reference: 'Notification 7/2023 – Central Tax',
    publishedDay: '2023-03-31',
    effectiveDay: '2023-04-01',
    aiSummary: 'From 2022-23 on: ₹50 a day up to a turnover of ₹5 crore, ₹100 a day up to ₹20 crore.',
    aiKeyPoints: ['The fee is at most 0.04% of the turnover in the State.'],
    content: `| Turnover | A day | At most |
|---|---|---|
| up to ₹5 crore | ₹50 | 0.04% of the turnover |
| up to ₹20 crore | ₹100 | 0.04% of the turnover |`,
  },
  {
    ...MCA,
    category: 'notification',
    title: 'Directors confirm their details every third year',
    reference: 'G.S.R. 943(E)',
    publishedDay: '2025-12-31',
    effectiveDay: '2026-03-31',
    aiSummary:
      'DIR-3 KYC is due by 30 June of every third year in place of every 30 September. Changes are to be reported within 30 days.',
    aiKeyPoints: [
      'There is one form for everything, DIR-3-KYC-Web.',
      'A new mobile number or address does not wait.',
    ],
    content: `The Companies (Appointment and Qualification of Directors) Amendment Rules, 2025 replace rule 12A:

- whoever holds a DIN files **DIR-3-KYC-Web** by 30 June following every third financial year;
- a new mobile number, e-mail address or residence is reported **within 30 days**.`,
  },
  {
    ...MCA,
    category: 'notification',
    title: 'Small LLPs pay less for late forms',
    reference: 'Limited Liability Partnership (Amendment) Rules, 2022',
    publishedDay: '2022-02-11',
    effectiveDay: '2022-04-01',
    aiSummary: 'The additional fee is a multiple of the normal one, by the delay, in place of ₹100 a day.',
    content: `| Late by | Small LLP | Other LLP |
|---|---|---|
| up to 15 days | 1 × | 1 × |
| up to 30 days | 2 × | 4 × |
| up to 60 days | 4 × | 8 × |
| up to 90 days | 6 × | 12 × |
| up to 180 days | 10 × | 20 × |
| up to 360 days | 15 × | 30 × |`,
  },
  {
    category: 'act',
    sourceLabel: 'Ministry of Labour and Employment',
    url: 'https://labour.gov.in/',
    title: 'Four labour codes replace 29 laws',
    reference: 'Codes on wages, industrial relations, social security and safety at work',
    publishedDay: '2025-11-21',
    effectiveDay: '2025-11-21',
    aiSummary:
      'All four codes apply since 21 November 2025. Payrolls need a look: the new definition of wages changes provident fund and gratuity.',
    aiKeyPoints: [
      'Allowances beyond half of the pay count as wages.',
      'Everybody gets an appointment letter.',
    ],
    content: `In force since **21 November 2025**:

1. the Code on Wages, 2019
2. the Industrial Relations Code, 2020
3. the Code on Social Security, 2020
4. the Occupational Safety, Health and Working Conditions Code, 2020`,
  },
];

export const addDemoKnowledge = async (tx: Tx) => {
  const added = await tx.insert(knowledgeDocuments).values(DOCUMENTS).returning();
  const idOf = (words: string) => added.find(({ title }) => title.includes(words))?.id ?? '';
  await tx.insert(knowledgeRelations).values([
    {
      documentId: idOf('Late tax audit'),
      relatedId: idOf('takes the place'),
      edgeType: 'amends',
      isVerified: true,
    },
    { documentId: idOf('More time'), relatedId: idOf('takes the place'), edgeType: 'references' },
    { documentId: idOf('Who decides'), relatedId: idOf('annual returns'), edgeType: 'references' },
  ]);
};

export const removeDemoKnowledge = (tx: Tx) =>
  tx.delete(knowledgeDocuments).where(
    inArray(
      knowledgeDocuments.title,
      DOCUMENTS.map(({ title }) => title),
    ),
  );
