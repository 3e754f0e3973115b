import type { TaskCategory, TaskPriority } from '@morvela/contract/tasks';

/** The parts that people play; each demo firm fills them with its own. */
export type Part = 'boss' | 'partner' | 'senior' | 'second' | 'junior';

/** What happened to a task after its creation. */
export type Step = 'start' | 'draft' | 'submit' | 'return' | 'approve' | 'close' | 'setAside' | 'askAway';

export type TaskPlan = {
  /** `{month}` is the last one, `{monthBefore}` the one before; `{year}` the last financial year, `{thisYear}` this. */
  title: string;
  description?: string;
  /** Which of the firm's clients. */
  client?: number;
  category: TaskCategory;
  priority?: TaskPriority;
  /** Days from today; none without. */
  due?: number;
  /** Days since it was created. */
  age: number;
  author?: Part;
  assignee?: Part;
  /** The name of one of the firm's prices. */
  price?: string;
  /** An amount for this task alone, with the reason. */
  bargain?: [amount: number, reason: string];
  isChargeable?: false;
  /** Null while it is still to be given. */
  udin?: string | null;
  steps?: Step[];
  /** Said when the task is returned, or asked to be given to somebody else. */
  reason?: string;
  comments?: [by: Part, text: string][];
  file?: { name: string; text: string };
  /** What it was made from. */
  from?: 'EMAIL' | 'WHATSAPP' | 'NOTICE' | 'CHAT';
  message?: { subject?: string; body: string; file?: string };
  /** The client is not known yet, but these are likely. */
  candidates?: [client: number, reason: string][];
};

const LEDGER =
  'Date,Particulars,Debit,Credit\n01-04,Opening balance,,125000\n12-04,Sales,,48200\n18-04,Rent,35000,\n';

export const TASK_PLANS: TaskPlan[] = [
  {
    title: 'Tax audit report (3CA, 3CD) — {year}',
    description: 'Audit under section 44AB with the quantitative details of clause 35.',
    client: 0,
    category: 'INCOME_TAX',
    priority: 'HIGH',
    due: -38,
    age: 95,
    author: 'boss',
    assignee: 'senior',
    price: 'Tax audit',
    udin: '25118234BMKXQP4417',
    steps: ['start', 'submit', 'return', 'submit', 'approve', 'close'],
    reason: 'The stock quantities in clause 35(b) do not agree with the stock register.',
    comments: [
      ['senior', 'Trial balance and stock register received from the client.'],
      ['senior', 'Clause 35(b) corrected, working attached.'],
      ['partner', 'Agreed with the register. Good to sign.'],
    ],
  },
  {
    title: 'Income tax return (ITR) — {year}',
    client: 4,
    category: 'INCOME_TAX',
    due: -52,
    age: 88,
    author: 'partner',
    assignee: 'junior',
    price: 'Return with salary and other sources',
    bargain: [3500, 'Salaried, one house property'],
    steps: ['start', 'submit', 'approve', 'close'],
  },
  {
    title: 'Season’s greetings from a stationery supplier',
    category: 'OTHER',
    priority: 'LOW',
    age: 41,
    assignee: 'junior',
    from: 'EMAIL',
    message: {
      subject: 'Warm wishes and our new price list',
      body: 'Dear Sir or Madam,\n\nOur new price list is attached.',
    },
    steps: ['setAside'],
  },
  {
    title: 'AOC-4 — {year}',
    description: 'File the audited financial statements with the Registrar.',
    client: 2,
    category: 'MCA',
    due: -4,
    age: 34,
    author: 'boss',
    assignee: 'second',
    price: 'Annual filing with the Registrar',
    steps: ['start', 'submit', 'approve'],
    comments: [['second', 'SRN received, the form is under processing.']],
  },
  {
    title: 'GSTR-3B — {monthBefore}',
    description: 'Output tax is ready. The input credit of two suppliers is missing in GSTR-2B.',
    client: 0,
    category: 'GST',
    priority: 'CRITICAL',
    due: -6,
    age: 26,
    author: 'partner',
    assignee: 'senior',
    price: 'GST return',
    steps: ['start'],
    comments: [
      ['senior', 'Called both suppliers. One has filed now.'],
      ['partner', 'Late fee runs from today. Please file with the credit that is there.'],
      ['senior', 'Client wants to wait for the second supplier.'],
      ['partner', 'Tell them what each day costs: ₹50 and interest at 18%.'],
      ['senior', 'They agree to file tomorrow.'],
      ['senior', 'Challan prepared for the difference.'],
      ['partner', 'Thank you.'],
    ],
    file: {
      name: 'GSTR-2B differences.csv',
      text: 'Supplier,Invoice,Tax\nSahyadri Packaging,SP/1182,14400\nNandi Transport,NT/77,3960\n',
    },
  },
  {
    title: 'Professional tax — {month}',
    client: 6,
    category: 'LABOUR',
    priority: 'HIGH',
    due: -2,
    age: 20,
    author: 'partner',
    assignee: 'junior',
  },
  {
    title: 'Net worth certificate for a visa application',
    description: 'As at the end of last month, with the property valuation that the client sends.',
    client: 5,
    category: 'OTHER',
    due: 2,
    age: 12,
    author: 'partner',
    assignee: 'senior',
    price: 'Certificate',
    udin: null,
    steps: ['start', 'submit'],
    comments: [['senior', 'Valuation report checked and filed with the working papers.']],
  },
  {
    title: 'Correction of the TDS return (26Q)',
    client: 1,
    category: 'TDS',
    priority: 'HIGH',
    due: 4,
    age: 11,
    author: 'partner',
    assignee: 'senior',
    price: 'TDS or TCS return with more than 5 entries',
    steps: ['start', 'submit', 'return'],
    reason: 'Three deductees have no PAN. Please get them before we file, or the rate is 20%.',
  },
  {
    title: 'Certificate for a remittance abroad (15CB)',
    description: 'Payment for machinery spares to a supplier in Stuttgart.',
    client: 2,
    category: 'INCOME_TAX',
    priority: 'HIGH',
    due: 3,
    age: 9,
    author: 'partner',
    assignee: 'second',
    price: 'Certificate',
    udin: null,
    steps: ['start', 'askAway'],
    reason: 'I am at the client’s stock audit in Pune until Friday. This needs somebody at the office.',
  },
  {
    title: 'Refund of tax on exports (RFD-01) — {month}',
    client: 3,
    category: 'GST',
    priority: 'CRITICAL',
    due: 0,
    age: 8,
    author: 'partner',
    assignee: 'senior',
    price: 'GST return',
    steps: ['start', 'draft'],
    file: {
      name: 'Export invoices.csv',
      text: 'Invoice,Port,Shipping bill,Value\nMC/201,Cochin,4471920,1840000\nMC/202,Cochin,4473388,960000\n',
    },
  },
  {
    title: 'Reply to the scrutiny notice ASMT-10',
    description: 'Difference of ₹2,84,300 between GSTR-1 and GSTR-3B.',
    client: 0,
    category: 'NOTICE',
    priority: 'CRITICAL',
    due: 1,
    age: 7,
    assignee: 'senior',
    price: 'Reply to a GST notice',
    from: 'NOTICE',
    steps: ['start', 'submit'],
    comments: [
      ['senior', 'The difference is a credit note that was reported a month later. Reconciliation attached.'],
    ],
    file: { name: 'Ledger extract.csv', text: LEDGER },
  },
  {
    title: 'Explain the mismatch between books and GSTR-2B',
    client: 1,
    category: 'GST',
    due: 5,
    age: 6,
    author: 'senior',
    assignee: 'junior',
    from: 'EMAIL',
    message: {
      subject: 'Input credit shown on the portal is less than ours',
      body: 'Hello,\n\nthe portal shows ₹41,200 less input credit than our books for last month. The purchase register is attached. Could you check before we pay?\n\nRegards,\nAccounts',
      file: 'Purchase register.csv',
    },
    price: 'GST return',
  },
  {
    title: 'Provisional balance sheet for the bank',
    client: 6,
    category: 'OTHER',
    priority: 'HIGH',
    due: 2,
    age: 4,
    assignee: 'second',
    from: 'WHATSAPP',
    message: {
      body: 'Good morning! The bank needs our provisional balance sheet by the day after tomorrow. Is that possible?',
    },
    steps: ['start'],
  },
  {
    title: 'Forwarded: intimation under section 143(1)',
    description: 'The sender is not among the contacts of any client.',
    category: 'INCOME_TAX',
    due: 12,
    age: 3,
    assignee: 'junior',
    from: 'EMAIL',
    message: {
      subject: 'Fwd: Intimation u/s 143(1) for A.Y. 2026-27',
      body: 'Please see the demand below. What should I do?',
    },
    candidates: [
      [4, 'The PAN in the intimation ends in the same characters'],
      [5, 'Wrote from this domain last year'],
    ],
  },
  {
    title: 'Cash flow projection for the loan renewal',
    description: 'Twelve months from next April, in the bank’s format.',
    client: 2,
    category: 'OTHER',
    due: 9,
    age: 3,
    author: 'partner',
    assignee: 'second',
    from: 'CHAT',
  },
  {
    title: 'Bank reconciliation — {month}',
    client: 1,
    category: 'OTHER',
    priority: 'LOW',
    due: 7,
    age: 2,
    author: 'senior',
    assignee: 'junior',
    file: { name: 'Bank book.csv', text: LEDGER },
  },
  {
    title: 'Plan of the statutory audit — {thisYear}',
    client: 0,
    category: 'OTHER',
    priority: 'HIGH',
    due: 6,
    age: 2,
    author: 'boss',
    assignee: 'partner',
    price: 'Tax audit',
    steps: ['start', 'submit'],
  },
  {
    title: 'Sign the audit report',
    client: 6,
    category: 'OTHER',
    priority: 'HIGH',
    due: 1,
    age: 2,
    author: 'partner',
    assignee: 'boss',
    udin: null,
  },
  {
    title: 'Renew the engagement letters for {thisYear}',
    category: 'OTHER',
    priority: 'LOW',
    due: 25,
    age: 2,
    author: 'boss',
    assignee: 'partner',
    isChargeable: false,
  },
  {
    title: 'Register the new branch with the labour office',
    client: 6,
    category: 'LABOUR',
    age: 1,
    author: 'partner',
  },
];
