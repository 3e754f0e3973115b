import type { TaskPlaybook } from './taskPlaybook.ts';

const TAN_LOGIN = "Income-tax e-filing portal — https://www.incometax.gov.in, with the client's TAN login";

export const TDS_PLAYBOOKS: TaskPlaybook[] = [
  {
    match: { category: 'TDS', titlePattern: /challan|payment|deposit|281/i },
    label: 'TDS payment — depositing tax deducted',
    what: "Depositing the tax that the client deducted from its payments, under the client's TAN. Tax, interest and fee have fields of their own: money under a wrong head or year gives nobody credit until it is corrected.",
    reviewed: false,
    preconditions: [
      'The month is closed in the books, so that no deduction is missing.',
      'The due date, and the interest if the payment is late, are confirmed from the knowledge base.',
    ],
    documents: [
      'Deduction working by nature of payment — the amounts to deposit; from the client or its books',
      'Ledgers of salaries, contractors, professional fees, rent and interest — to find payments without a deduction',
      "Payees' PANs and lower-deduction certificates — they decide the rate that should have been used",
      "Client's TAN and the bank account to pay from — the client approves the payment itself",
    ],
    portal: [
      TAN_LOGIN,
      'e-File → e-Pay Tax → the Act that governs the period → New Payment → the TDS tile',
      'Home page → Quick Links → e-Pay Tax, without a login: TAN and an OTP are enough',
    ],
    steps: [
      'Reconcile the deduction working with the ledgers and settle missed or short deductions with the client.',
      'Split the amounts into tax, interest and fee, by nature of payment.',
      'Have the reviewer approve the split.',
      'Create the challan. Choose the Act and the year by the date of deduction, not by the date of payment.',
      'Have the client pay it from its bank account and check that the portal shows it as paid.',
      'Note the BSR code, date and serial number of the challan beside each deduction, ready for the quarterly statement.',
    ],
    proof: ['Challan counterfoil with its CIN', 'Deduction working with the challan tagged to every entry'],
  },
  {
    match: { category: 'TDS', titlePattern: /24Q|26Q|27Q|27EQ|return|statement/i },
    label: 'TDS quarterly statement — 24Q / 26Q / 27Q',
    what: 'The quarterly statement that ties every deduction to its challan and to the PAN of the payee, who gets credit only through it. There is one form for salaries (24Q), one for other payments to residents (26Q) and one for non-residents (27Q).',
    reviewed: false,
    preconditions: [
      'All tax deducted in the quarter is deposited.',
      'The form number and due date are confirmed from the knowledge base: the Income-tax Act, 2025 renumbers the forms for the periods that it governs.',
      "The client's TAN is registered on the e-filing portal and on TRACES, and the person who signs has a valid DSC or EVC.",
    ],
    documents: [
      'Paid challans of the quarter — every deduction is tied to one of them',
      'Deduction register with payee, PAN, date, amount and tax — the rows of the statement; from the client',
      'PANs verified on TRACES — a wrong PAN costs the payee the credit',
      "Employees' salary details and declarations — for the yearly salary annexure in the last quarter; from the client",
      'Lower-deduction certificates and, for non-residents, treaty papers — they justify a lower rate',
    ],
    portal: [
      `${TAN_LOGIN}: e-File → Income Tax Forms → File Income Tax Forms`,
      'Return Preparation Utility (RPU) and File Validation Utility (FVU), published by Protean, to prepare and check the file',
      'TRACES — https://www.tdscpc.gov.in: Statements / Payments → Statement Status, to follow the processing',
    ],
    steps: [
      'Reconcile the deduction register with the ledgers and the challans.',
      'Verify the PANs and correct them with the client.',
      'Prepare the statement in the utility and tie each deduction to its challan.',
      'Validate the file against the challan data of the portal until no error is left.',
      "Have the reviewer approve the totals in the utility's statistics report.",
      "Upload the file with the client's DSC or EVC, then follow it on TRACES and correct any default that it reports.",
    ],
    proof: [
      'Token number of the accepted statement',
      'Validated file with its statistics report',
      'TRACES status showing the statement as processed',
    ],
  },
  {
    match: { category: 'TDS', titlePattern: /form\s*16|16A|certificate|TRACES/i },
    label: 'Form 16 / 16A — issuing TDS certificates',
    what: 'The certificates that show employees (Form 16) and other payees (Form 16A) how much tax was deducted from them. They must come from TRACES, which offers them once the quarterly statement is processed.',
    reviewed: false,
    preconditions: [
      'The quarterly statement is processed, and TRACES shows no open default that would change a certificate.',
      'The form number and the last date for issue are confirmed from the knowledge base: the Income-tax Act, 2025 renumbers the certificates for the periods that it governs.',
    ],
    documents: [
      'Token number of the quarterly statement — TRACES asks for it to be sure who is asking',
      'One challan of that statement with the deductions tied to it — the second half of the same check',
      "Payroll summary of the year — to check the salary part of Form 16; from the client's payroll",
      "Payees' e-mail addresses — the certificates are sent to them; from the client",
    ],
    portal: [
      'TRACES — https://www.tdscpc.gov.in, with the deductor login',
      'Downloads → Form 16 or Form 16A, to request the certificates',
      'Downloads → Requested Downloads, to fetch the files when they are ready',
      'TRACES PDF converter, offered beside the files, to turn them into certificates',
    ],
    steps: [
      'Check on TRACES that the statement is processed.',
      'Request the certificates for the period, with a DSC or with the token and challan details.',
      'Download the files and convert them into certificates.',
      'Reconcile the certificates with the deduction register and the payroll, and have the reviewer release them.',
      'Have the person responsible for the deductions sign them, by DSC or by hand.',
      'Send each payee the certificate and note the date.',
    ],
    proof: [
      'Signed certificates',
      'Request number from TRACES',
      'Record of issue: payee, certificate and date',
    ],
  },
];
