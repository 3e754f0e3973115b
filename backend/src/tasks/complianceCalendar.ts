import type { TaskCategory } from '@morvela/contract/tasks';

/** What decides which filings a client owes. */
export type Taxpayer = {
  type: 'INDIVIDUAL' | 'COMPANY';
  isGstRegistered: boolean;
  hasPan: boolean;
  cinOrLlpNumber: string | null;
};

export type Deadline = {
  form: string;
  category: TaskCategory;
  /** The time that the filing is about, such as "July 2026". */
  period: string;
  financialYear: string;
  dueDay: string;
};

type Rule = {
  form: string;
  category: TaskCategory;
  isOwedBy: (client: Taxpayer) => boolean;
  /** Period and due day of each filing for the financial year that begins in April of `year`. */
  filings: (year: number) => (readonly [period: string, dueDay: string])[];
};

const MONTHS = 'April May June July August September October November December January February March'.split(
  ' ',
);

const day = (year: number, month: number, date: number) =>
  new Date(Date.UTC(year, month - 1, date)).toISOString().slice(0, 10);

/** Due on this date of the month that follows. */
const monthly =
  (date: number, ofMarch = date): Rule['filings'] =>
  year =>
    MONTHS.map((month, index) => [
      `${month} ${index < 9 ? year : year + 1}`,
      day(year, index + 5, index === 11 ? ofMarch : date),
    ]);

/** Month and date for each quarter; January to March are those of the next calendar year. */
const quarterly =
  (...dates: [month: number, date: number, yearsLater: number][]): Rule['filings'] =>
  year =>
    dates.map(([month, date, yearsLater], index) => [
      `Q${index + 1} ${financialYear(year)}`,
      day(year + yearsLater, month, date),
    ]);

/** Due after the year has ended. */
const yearly =
  (month: number, date: number): Rule['filings'] =>
  year => [[financialYear(year), day(year + 1, month, date)]];

const financialYear = (year: number) => `FY ${year}-${String(year + 1).slice(2)}`;

export const financialYearOf = (someDay: string) =>
  financialYear(Number(someDay.slice(0, 4)) - (someDay.slice(5, 7) < '04' ? 1 : 0));

const isLlp = ({ cinOrLlpNumber }: Taxpayer) => /^[A-Z]{3}-?\d{4}$/i.test(cinOrLlpNumber ?? '');
const isIncorporated = (client: Taxpayer) => Boolean(client.cinOrLlpNumber) && !isLlp(client);
const paysGst = (client: Taxpayer) => client.isGstRegistered;
const paysIncomeTax = (client: Taxpayer) => client.hasPan;
const isCompany = (client: Taxpayer) => client.hasPan && client.type === 'COMPANY';

/** The statutory due dates. What follows a general meeting counts from 30 September, with a day in hand. */
const RULES: Rule[] = [
  { form: 'GSTR-1', category: 'GST', isOwedBy: paysGst, filings: monthly(11) },
  { form: 'GSTR-3B', category: 'GST', isOwedBy: paysGst, filings: monthly(20) },
  { form: 'GSTR-9 annual return', category: 'GST', isOwedBy: paysGst, filings: yearly(12, 31) },
  { form: 'TDS payment', category: 'TDS', isOwedBy: isCompany, filings: monthly(7, 30) },
  {
    form: 'TDS return (24Q, 26Q)',
    category: 'TDS',
    isOwedBy: isCompany,
    filings: quarterly([7, 31, 0], [10, 31, 0], [1, 31, 1], [5, 31, 1]),
  },
  {
    form: 'Advance tax',
    category: 'INCOME_TAX',
    isOwedBy: paysIncomeTax,
    filings: quarterly([6, 15, 0], [9, 15, 0], [12, 15, 0], [3, 15, 1]),
  },
  {
    form: 'Income tax return (ITR)',
    category: 'INCOME_TAX',
    isOwedBy: client => paysIncomeTax(client) && !isCompany(client),
    filings: yearly(7, 31),
  },
  {
    form: 'Tax audit report (3CA, 3CD)',
    category: 'INCOME_TAX',
    isOwedBy: isCompany,
    filings: yearly(9, 30),
  },
  {
    form: 'Income tax return (ITR)',
    category: 'INCOME_TAX',
    isOwedBy: isCompany,
    filings: yearly(10, 31),
  },
  { form: 'DIR-3 KYC of the directors', category: 'MCA', isOwedBy: isIncorporated, filings: yearly(9, 30) },
  { form: 'ADT-1', category: 'MCA', isOwedBy: isIncorporated, filings: yearly(10, 14) },
  { form: 'AOC-4', category: 'MCA', isOwedBy: isIncorporated, filings: yearly(10, 29) },
  { form: 'MGT-7 annual return', category: 'MCA', isOwedBy: isIncorporated, filings: yearly(11, 28) },
  { form: 'LLP Form 11', category: 'MCA', isOwedBy: isLlp, filings: yearly(5, 30) },
  { form: 'LLP Form 8', category: 'MCA', isOwedBy: isLlp, filings: yearly(10, 30) },
];

/** What the client has to file from one day to another, both included, the earliest first. */
export const deadlinesOf = (client: Taxpayer, from: string, to: string): Deadline[] => {
  const thisYear = Number(from.slice(0, 4));
  // A return for a year may be due more than a year after it began.
  const years = [thisYear - 2, thisYear - 1, thisYear];
  return RULES.filter(rule => rule.isOwedBy(client))
    .flatMap(({ form, category, filings }) =>
      years.flatMap(year =>
        filings(year).map(([period, dueDay]) => ({
          form,
          category,
          period,
          financialYear: financialYear(year),
          dueDay,
        })),
      ),
    )
    .filter(({ dueDay }) => dueDay >= from && dueDay <= to)
    .sort((one, other) => one.dueDay.localeCompare(other.dueDay));
};
