import type { TaskPlaybook } from './taskPlaybook.ts';

const MCA_PORTAL = 'MCA portal (V3) — https://www.mca.gov.in, with a business user login';
const MY_APPLICATIONS = 'My Applications, for drafts, payment and the status of the SRN';

export const MCA_PLAYBOOKS: TaskPlaybook[] = [
  {
    match: { category: 'MCA', titlePattern: /AOC[\s-]*4|financial statement/i },
    label: 'AOC-4 — filing the financial statements with the ROC',
    what: "Filing the company's audited financial statements with the Registrar of Companies after the annual general meeting (AGM). A late filing costs an additional fee that keeps growing, and the company and its directors can be penalised.",
    reviewed: false,
    preconditions: [
      'The accounts are signed by the board and the auditor and were laid before the AGM.',
      "The auditor's appointment is on record with the Registrar (ADT-1).",
      'The DINs of the signing directors are active, and their DSCs are valid and registered on the portal.',
      'Which form applies (plain, XBRL, consolidated or NBFC), the due date and the fee are confirmed from the knowledge base.',
    ],
    documents: [
      'Signed financial statements with notes — the figures of the form; from the client',
      "Auditor's report with its UDIN — an extract is entered in a linked form",
      "Board's report with annexures — an extract is entered in a linked form",
      'Notice and date of the AGM — the due date is counted from the meeting',
      'Details of subsidiaries, related-party contracts and CSR — each has a linked form where it applies',
      'Photographs of the registered office with its name board and a director — the portal asks for them; from the client',
    ],
    portal: [MCA_PORTAL, 'MCA Services → Company e-Filing → Annual Filing → AOC-4', MY_APPLICATIONS],
    steps: [
      'Fill in the form and the linked forms from the signed accounts and reports.',
      "Reconcile the form's figures with the signed accounts, also where the portal filled in last year's.",
      'Have the reviewer or a partner approve the form before it is submitted.',
      'Submit it and have the generated PDF signed by DSC: by a director, and by a practising professional where one must certify it.',
      'Upload the signed PDF and pay the fee before the portal cancels the SRN.',
      'Follow the SRN until it is approved, and answer a request for resubmission in time.',
    ],
    proof: ['SRN and paid challan', 'Filed form with its attachments', 'Approval status of the SRN'],
  },
  {
    match: { category: 'MCA', titlePattern: /MGT[\s-]*7|annual return/i },
    label: 'MGT-7 / MGT-7A — annual return of the company',
    what: "The company's yearly return of its particulars: members, directors, share capital, meetings and what changed in the year. One-person and small companies file the shorter MGT-7A. A late filing costs an additional fee that keeps growing.",
    reviewed: false,
    preconditions: [
      'The AGM was held, or the reason why it was not is on record.',
      'Which form applies, whether a company secretary has to certify it (MGT-8) and the due date are confirmed from the knowledge base.',
    ],
    documents: [
      "Register of members with the year's transfers — for the list of members in the portal's template; from the client",
      'Register of directors and key managerial personnel — with appointments and resignations of the year',
      'Minutes and attendance of board, committee and general meetings — their dates and numbers are reported',
      'Share capital and debentures with changes — must agree with the accounts',
      'Photographs of the registered office with its name board and a director — the portal asks for them; from the client',
      'Certificate in Form MGT-8, where required — from a practising company secretary',
    ],
    portal: [
      MCA_PORTAL,
      'MCA Services → Company e-Filing → Annual Filing → MGT-7 or MGT-7A',
      MY_APPLICATIONS,
    ],
    steps: [
      'Bring the statutory registers up to date as at the end of the year.',
      'Reconcile capital, members and directors with the accounts, with AOC-4 and with forms filed during the year.',
      "Fill in the form and the portal's templates for members and meetings.",
      'Have the reviewer or a partner approve the form before it is submitted.',
      'Submit it, and have the generated PDF signed by DSC by a director and by the company secretary who must sign.',
      'Upload the signed PDF, pay the fee and follow the SRN until it is approved.',
    ],
    proof: ['SRN and paid challan', 'Filed form with its attachments', 'Approval status of the SRN'],
  },
  {
    match: { category: 'MCA', titlePattern: /ADT[\s-]*1|auditor appoint/i },
    label: 'ADT-1 — intimation of auditor appointment',
    what: "Telling the Registrar of Companies which auditor the company appointed at its general meeting, with the auditor's consent and eligibility certificate. Until it is filed the appointment is not on record, and the yearly filings can get stuck.",
    reviewed: false,
    preconditions: [
      'The auditor gave consent and the eligibility certificate before the appointment.',
      'The general meeting has passed the resolution, and the due date is confirmed from the knowledge base.',
    ],
    documents: [
      'Resolution of the general meeting — names the auditor and the term; from the client',
      "Auditor's written consent — attached to the form; from the auditor",
      "Auditor's certificate under sections 139 and 141 — shows that the auditor is eligible and within the limit of audits",
      "Company's letter of appointment to the auditor — attached to the form; from the client",
      "Auditor's PAN, membership number and firm registration number — entered in the form",
    ],
    portal: [
      MCA_PORTAL,
      "MCA Services → Company e-Filing → ADT-1; the portal's search also finds the form by its name",
      MY_APPLICATIONS,
    ],
    steps: [
      'Check that resolution, consent and certificate name the same auditor and the same term.',
      'Fill in the form and attach the papers.',
      'Have the reviewer approve the form before it is submitted.',
      "Submit it, have the generated PDF signed with a director's DSC, upload it and pay the fee.",
      'Send the auditor a copy of the filed form.',
    ],
    proof: ['SRN, paid challan and filed form', 'Confirmation that the auditor received a copy'],
  },
  {
    match: { category: 'MCA', titlePattern: /DIR[\s-]*3|\bKYC\b/i },
    label: 'DIR-3 KYC — annual KYC of a director',
    what: "The director's regular KYC, which keeps the DIN active. With a deactivated DIN a director cannot sign any company's filings. The KYC used to be due every year; the rules now space it further apart, so check first that it is due.",
    reviewed: false,
    preconditions: [
      "Whether this director's KYC is due, and in which form, is confirmed from the knowledge base. A changed mobile number, e-mail or home address has to be reported even between two KYCs.",
      'The director is at hand for the OTPs, and the DSC is valid if the form needs one.',
    ],
    documents: [
      'PAN card, or the passport of a foreign national — the name must match the one under the DIN; from the director',
      'Aadhaar — confirms the identity of a director who has one',
      'Recent proof of address — when the address has changed',
      "Director's own mobile number and e-mail address — each receives an OTP",
    ],
    portal: [
      "MCA portal (V3) — https://www.mca.gov.in, with the director's or a business user's login",
      'MCA Services → Company e-Filing → DIN Related Filings → DIR-3 KYC Web',
      'MCA Services → DIN Services → View DIN Status, before and after the filing',
    ],
    steps: [
      'Look up the status of the DIN, and when the last KYC was filed.',
      'Compare the details on the portal with the papers of the director.',
      'Confirm them in the web service if nothing has changed; else enter the changes, with proof, in the form that the rules ask for.',
      'Have the reviewer approve the entries, then verify them with both OTPs and sign by DSC where it is asked for.',
      'Pay the fee if one is due, and check that the DIN is shown as active.',
    ],
    proof: ['SRN or acknowledgement', 'Record that the DIN shows Active'],
  },
];
