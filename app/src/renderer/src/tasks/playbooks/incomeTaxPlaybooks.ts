import type { TaskPlaybook } from './taskPlaybook.ts';

const E_FILING_PORTAL = 'Income-tax e-filing portal — https://www.incometax.gov.in';
const CLIENT_LOGIN = `${E_FILING_PORTAL}, with the client's login`;

export const INCOME_TAX_PLAYBOOKS: TaskPlaybook[] = [
  {
    match: { category: 'INCOME_TAX', titlePattern: /26AS|\bAIS\b|\bTIS\b|fetch|download|retriev/i },
    label: 'Form 26AS / AIS — fetching the tax statements',
    what: "A retrieval job: download the department's statement of the tax credited to the client (Form 26AS) and its statements of the transactions reported about the client (AIS and TIS) for the year, and attach them to the task.",
    reviewed: false,
    preconditions: [
      "The client's portal login is on file, and somebody can pass on the OTP if the portal asks for one.",
    ],
    documents: [
      "Client's portal login — from the firm's saved logins, else from the client",
      'PAN and date of birth or incorporation — together they open the protected AIS file',
      'Year that is wanted — the portal may ask for the assessment year, which follows the financial year',
    ],
    portal: [
      CLIENT_LOGIN,
      'e-File → Income Tax Returns → View Form 26AS, which leads on to TRACES',
      'AIS, in the menu bar, for the Annual Information Statement (AIS) and its summary (TIS)',
    ],
    steps: [
      "Sign in with the client's login and check that the name and PAN are the client's.",
      'Open Form 26AS, choose the year and save it as PDF.',
      'Open the AIS, choose the same year and save both the AIS and the TIS.',
      'Open every file once, to be sure that it is complete and of the right year.',
      "Compare the tax credits with the client's certificates and note what is missing or looks wrong for the reviewer.",
      'Attach the files to the task and sign out of the portal.',
    ],
    proof: [
      'Form 26AS, AIS and TIS, attached to the task',
      'Comment in the task with the date on which they were fetched',
    ],
  },
  {
    match: { category: 'INCOME_TAX', titlePattern: /\bITR\b|income tax return|return filing/i },
    label: 'ITR — income tax return filing',
    what: "Preparing, filing and e-verifying the client's yearly return, in the right form and tax regime and after the client's written approval. A late return costs a fee, interest and the carry-forward of some losses; one that is not verified counts as never filed.",
    reviewed: false,
    preconditions: [
      'Form 26AS, AIS and TIS of the year are downloaded.',
      'Audit reports that the client needs are filed and accepted.',
      'The return form, the tax regimes open to the client and the due date are confirmed from the knowledge base.',
    ],
    documents: [
      'Form 26AS, AIS and TIS — tax credits and income that the department knows of',
      "Form 16 and 16A — salary and other income with tax deducted; from the client's employer and payers",
      "Accounts and books — for income from business or profession; from the client or the firm's audit file",
      'Bank statements and interest certificates — interest, and the account for the refund',
      'Sale and purchase papers of shares, funds and property — for capital gains; from the client',
      'Proof of deductions and exemptions — as far as the chosen regime allows them',
      'Foreign assets, unlisted shares and directorships — to be disclosed even without income from them',
      "Last year's return and the tax paid for this year — losses brought forward, the last regime and the challans",
    ],
    portal: [
      CLIENT_LOGIN,
      'e-File → Income Tax Returns → File Income Tax Return',
      'Downloads → Income Tax Returns, for the offline utility; its file is uploaded where the return is filed',
      'e-File → Income Tax Returns → e-Verify Return',
    ],
    steps: [
      "Reconcile the client's income and tax credits with Form 26AS, AIS and TIS, and clear differences with the client.",
      'Compute the tax under each regime open to the client. Where the choice needs a form of its own, file that first.',
      'Have the reviewer or a partner check the computation.',
      "Get the client's written approval of the computation and the regime.",
      'Have the client pay any self-assessment tax and enter its challan in the return.',
      'Fill in the return, compare its totals with the approved computation and submit it.',
      'E-verify it at once, by Aadhaar OTP, EVC or DSC. Companies and audited clients may need the DSC.',
    ],
    proof: [
      'Acknowledgement of the return with its number',
      'Proof of e-verification',
      "Computation of income with the client's written approval",
    ],
  },
  {
    match: { category: 'INCOME_TAX', titlePattern: /advance tax|self.?assessment/i },
    label: 'Advance tax — instalment computation and payment',
    what: "Estimating the client's tax for the whole year and paying the instalment that is due now. Paying too little or too late costs interest, and a payment under the wrong head or year is missing when the return is filed.",
    reviewed: false,
    preconditions: [
      "Whether the client has to pay advance tax, the instalment's due date and its share of the year's tax are confirmed from the knowledge base.",
    ],
    documents: [
      'Books up to date and an estimate for the rest of the year — the basis of the projection; from the client',
      'Capital gains, dividends and other irregular income so far — counted from the instalment after they arise',
      'Form 26AS or AIS — tax deducted and collected so far reduces what is to be paid',
      'Challans of earlier instalments — each instalment tops up what was paid before',
    ],
    portal: [
      CLIENT_LOGIN,
      'e-File → e-Pay Tax → the Act that governs the year → New Payment → Income Tax → Advance Tax, or Self-Assessment Tax once the year is over',
      'Home page → Quick Links → e-Pay Tax, without a login: PAN and an OTP are enough',
    ],
    steps: [
      "Project the year's income and deductions from the books and the client's estimate.",
      'Compute the tax, and take off the tax already deducted and the instalments already paid.',
      'Reconcile those credits with Form 26AS and have the reviewer check the computation.',
      "Get the client's written approval of the projection and the amount.",
      'Create the challan with the right year and head, and have the client pay it.',
      'Download the paid challan and keep it for the return.',
    ],
    proof: ['Paid challan with its CIN', "Projection with the client's approval"],
  },
  {
    match: { category: 'INCOME_TAX', titlePattern: /3CD|3CA|3CB|tax audit/i },
    label: 'Tax audit — Form 3CA/3CB-3CD',
    what: "The tax audit report, which the chartered accountant files from the CA's own login with a UDIN and the client then accepts. Until the client has accepted it, the report counts as not filed and the return has to wait.",
    reviewed: false,
    preconditions: [
      "Whether the client needs a tax audit, and the report's due date, are confirmed from the knowledge base.",
      'The form is settled: 3CA if another law already requires an audit, else 3CB, with 3CD in both cases. The Income-tax Act, 2025 renumbers the forms for the years that it governs.',
      "The appointment is accepted in writing and lies within the signing partner's limit of tax audits.",
      'The client has added the CA on the portal and assigned the form to the CA.',
    ],
    documents: [
      'Signed accounts with trial balance — the figures that the report certifies; from the client',
      'Audit report under the other law — goes with Form 3CA',
      'TDS and TCS statements with challans — for the clauses on tax deducted and expenses disallowed',
      'GST returns — turnover and expenses are compared with them',
      'Loans and deposits taken and repaid — for the clauses on payments in cash',
      'Fixed-asset register with invoices of the year — for depreciation',
      'Dates on which statutory dues and small suppliers were paid — late payments change the taxable income',
    ],
    portal: [
      `${E_FILING_PORTAL}, with the CA's own login: Pending Actions → Worklist → For Your Action`,
      "The same portal with the client's login: Pending Actions → Worklist → For Your Action, to accept the report",
      'UDIN portal of the ICAI — https://udin.icai.org',
    ],
    steps: [
      'Verify Form 3CD clause by clause against the books, and keep the evidence in the working papers.',
      'Reconcile turnover, tax deducted and GST with the returns that were filed.',
      "Prepare the report in the portal's offline utility and have the signing partner review it.",
      'Sign the report and generate its UDIN.',
      "Upload the report with the accounts from the CA's login, with the CA's DSC.",
      "Have the client accept it in the client's worklist, by DSC or EVC, before the due date.",
    ],
    proof: [
      'Acknowledgement of the filed report',
      "Client's acceptance, as the portal shows it",
      'UDIN of the report',
    ],
  },
];
