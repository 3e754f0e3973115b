import type { TaskCategory } from '@morvela/contract/tasks';

/**
 * How the firm does one kind of compliance job. Fees, rates, thresholds and due dates change too often to stand
 * here: where one matters, the text sends its reader to the knowledge base.
 */
export type TaskPlaybook = {
  /** What a task must look like for this; what is left out fits every task. */
  match: { category?: TaskCategory; titlePattern?: RegExp };
  label: string;
  /** What the job is and why it matters. */
  what: string;
  /** A chartered accountant has signed it off. */
  reviewed: boolean;
  preconditions: string[];
  documents: string[];
  /** Where the work happens; the government portal and its address come first. */
  portal: string[];
  steps: string[];
  /** What to attach to the task when the job is done. */
  proof: string[];
};
