/** The areas of expertise that people and firms name as theirs. */
export const EXPERTISE_OPTIONS = [
  { value: 'ADVISORY', label: 'Advisory' },
  { value: 'AUDIT', label: 'Audit' },
  { value: 'BANK_AUDIT', label: 'Bank Audit' },
  { value: 'CERTIFICATIONS', label: 'Certifications' },
  { value: 'DOCUMENTATION', label: 'Documentation' },
  { value: 'DRAFTING', label: 'Drafting' },
  { value: 'GST', label: 'GST' },
  { value: 'INCOME_TAX', label: 'Income Tax' },
  { value: 'INVOICING', label: 'Invoicing' },
  { value: 'NEW_EMPLOYEE', label: 'New Employee' },
  { value: 'OTHER', label: 'Other' },
  { value: 'PROJECTIONS_CMA', label: 'Projections and CMA' },
  { value: 'RECONCILIATION', label: 'Reconciliation' },
  { value: 'ROC', label: 'ROC' },
  { value: 'TALLY', label: 'Tally' },
] as const;

/** An area as the backend lists it. */
export type ExpertiseItem = { code: string; name: string };
