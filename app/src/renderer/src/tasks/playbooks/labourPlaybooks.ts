import type { TaskPlaybook } from './taskPlaybook.ts';

export const LABOUR_PLAYBOOKS: TaskPlaybook[] = [
  {
    match: { category: 'LABOUR', titlePattern: /\bPF\b|EPF|ECR|provident/i },
    label: 'EPF — monthly ECR filing and contribution',
    what: "The monthly provident-fund return (ECR) and payment, employee by employee. The employees' accounts are credited only when the money has arrived; the employer pays interest and damages for a delay and can lose the tax deduction.",
    reviewed: false,
    preconditions: [
      'The payroll of the month is final, and the return of the month before is filed.',
      'Contribution rates, the wage ceiling and the due date are confirmed from the knowledge base.',
    ],
    documents: [
      'Wage register — the wages on which each contribution is worked out; from the client',
      'Attendance with unpaid absence — reported for each employee; from the client',
      'Employees who joined or left, with dates — they are registered or marked as exited',
      "New employees' UAN, Aadhaar and bank details — without a UAN there can be no row in the return",
      "Last month's return — to spot employees and wages that changed",
    ],
    portal: [
      "EPFO employer portal — https://unifiedportal-emp.epfindia.gov.in, with the establishment's login",
      'Payments → ECR / Return Filing, to upload the return and pay the challan',
      'Member → Register Individual, for new employees',
    ],
    steps: [
      "Reconcile the payroll with last month's return: employees, wages and exits.",
      'Register new employees and mark those who left.',
      'Prepare the ECR file with the shares for provident fund, pension and insurance, and upload it.',
      'Clear the errors that the portal reports and have the reviewer check the return statement.',
      "Approve the return with the employer's login. After that, only a revised return can correct it.",
      'Generate the challan, have the client pay it and check that the portal shows it as paid.',
    ],
    proof: [
      'Challan reference (TRRN) and paid challan',
      'Filed return (ECR statement)',
      'Reconciliation of the return with the payroll',
    ],
  },
  {
    match: { category: 'LABOUR', titlePattern: /\bESIC?\b|state insurance/i },
    label: 'ESI — monthly contribution filing',
    what: 'The monthly state-insurance return and payment for the employees who are covered. Their medical and cash benefits depend on it, and the employer pays interest and damages for a delay.',
    reviewed: false,
    preconditions: [
      'The payroll of the month is final.',
      'Contribution rates, the wage limit for coverage and the due date are confirmed from the knowledge base.',
    ],
    documents: [
      'Wage register — wages and paid attendance of every covered employee; from the client',
      'Insurance numbers of the employees — each row of the return needs one',
      'Employees who joined, with Aadhaar, family and bank details — to register them; from the client',
      'Employees who left, with the date and the reason — the portal asks for both',
      "Last month's contribution statement — an employee whose wages rose above the limit may stay covered for the rest of the contribution period",
    ],
    portal: [
      'ESIC employer portal — https://www.esic.gov.in, Employer Login',
      'Monthly Contribution → File Monthly Contributions, then Generate Challan',
      'Employee → Register New Insured Person, for new employees',
    ],
    steps: [
      "Reconcile the payroll with last month's statement and settle who is covered.",
      'Register new employees, so that they have an insurance number before the return.',
      "Enter the wages and attendance, or upload them in the portal's Excel template.",
      "Have the reviewer compare the portal's totals with the payroll.",
      "Submit the contribution with the employer's login and generate the challan.",
      'Have the client pay it and check that the portal shows it as paid.',
    ],
    proof: [
      'Challan and payment confirmation',
      'Filed contribution statement',
      'Insurance numbers of newly registered employees',
    ],
  },
];
