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
  /** As the law says it. */
  due: string;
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

/** Like `yearly`, but only for this year and every third one after it. */
const everyThirdYear =
  (firstYear: number, month: number, date: number): Rule['filings'] =>
  year =>
    (year - firstYear) % 3 === 0 ? yearly(month, date)(year) : [];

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
  {
    form: 'GSTR-1',
    category: 'GST',
    isOwedBy: paysGst,
    due: 'the 11th of the month that follows; for quarterly filers the 13th after the quarter',
    filings: monthly(11),
  },
  {
    form: 'GSTR-3B',
    category: 'GST',
    isOwedBy: paysGst,
    due: 'the 20th of the month that follows; for quarterly filers the 22nd or 24th after the quarter, by State',
    filings: monthly(20),
  },
  {
    form: 'GSTR-9 annual return',
    category: 'GST',
    isOwedBy: paysGst,
    due: '31 December after the financial year',
    filings: yearly(12, 31),
  },
  {
    form: 'TDS payment',
    category: 'TDS',
    isOwedBy: isCompany,
    due: 'the 7th of the month that follows; 30 April for March',
    filings: monthly(7, 30),
  },
  {
    form: 'TDS return (24Q, 26Q)',
    category: 'TDS',
    isOwedBy: isCompany,
    due: '31 July, 31 October, 31 January and 31 May, each for the quarter before',
    filings: quarterly([7, 31, 0], [10, 31, 0], [1, 31, 1], [5, 31, 1]),
  },
  {
    form: 'Advance tax',
    category: 'INCOME_TAX',
    isOwedBy: paysIncomeTax,
    due: '15 June (15%), 15 September (45%), 15 December (75%) and 15 March (100%)',
    filings: quarterly([6, 15, 0], [9, 15, 0], [12, 15, 0], [3, 15, 1]),
  },
  {
    form: 'Income tax return (ITR)',
    category: 'INCOME_TAX',
    isOwedBy: client => paysIncomeTax(client) && !isCompany(client),
    due: '31 July after the financial year; 31 August with income from a business that needs no audit',
    filings: yearly(7, 31),
  },
  {
    form: 'Tax audit report (3CA, 3CD)',
    category: 'INCOME_TAX',
    isOwedBy: isCompany,
    due: '30 September after the financial year, one month before the return',
    filings: yearly(9, 30),
  },
  {
    form: 'Income tax return (ITR)',
    category: 'INCOME_TAX',
    isOwedBy: isCompany,
    due: '31 October for companies and wherever accounts are audited',
    filings: yearly(10, 31),
  },
  {
    form: 'DIR-3 KYC of the directors',
    category: 'MCA',
    isOwedBy: isIncorporated,
    due: '30 June after every third financial year: in 2028 for whoever did it in 2025, in 2029 for a DIN of 2025-26; within 30 days when a detail changes',
    filings: everyThirdYear(2027, 6, 30),
  },
  {
    form: 'ADT-1',
    category: 'MCA',
    isOwedBy: isIncorporated,
    due: '15 days after the meeting that appointed the auditor',
    filings: yearly(10, 14),
  },
  {
    form: 'AOC-4',
    category: 'MCA',
    isOwedBy: isIncorporated,
    due: '30 days after the annual general meeting',
    filings: yearly(10, 29),
  },
  {
    form: 'MGT-7 annual return',
    category: 'MCA',
    isOwedBy: isIncorporated,
    due: '60 days after the annual general meeting',
    filings: yearly(11, 28),
  },
  {
    form: 'LLP Form 11',
    category: 'MCA',
    isOwedBy: isLlp,
    due: '30 May after the financial year',
    filings: yearly(5, 30),
  },
  {
    form: 'LLP Form 8',
    category: 'MCA',
    isOwedBy: isLlp,
    due: '30 October after the financial year',
    filings: yearly(10, 30),
  },
];

/** The rule behind the days of a filing, in words; none for what the calendar does not hold. */
export const dueRuleOf = (form: string) =>
  RULES.filter(rule => rule.form === form)
    .map(({ due }) => due)
    .join('; ') || undefined;

/** What the client has to file from one day to another, both included, the earliest first. */
export const deadlinesOf = (client: Taxpayer, from: string, to: string): Deadline[] => {
  const [first, last] = [Number(from.slice(0, 4)), Number(to.slice(0, 4))];
  // A return for a year may be due more than a year after it began.
  const years = Array.from({ length: last - first + 3 }, (_year, index) => first - 2 + index);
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
