/*
 * Writes a firm playbook as a block of the prompt. The note on how far to trust it comes before
 * the content, and the closing lines send the assistant elsewhere for figures.
 */
import type { TaskPlaybook } from '../playbooks/taskPlaybook.ts';
import { linesOf } from './briefText.ts';

/** How the firm does this kind of job, and how far to trust it. */
export const playbookBlock = (playbook: TaskPlaybook) => {
  // The order here is the order in the prompt.
  const lists = [
    ['Before you start:', playbook.preconditions],
    ['Collect these:', playbook.documents],
    ['Where the work happens:', playbook.portal],
    ['Steps:', playbook.steps],
    ['Proof to capture:', playbook.proof],
  ] as const;
  // An empty list yields false instead of a heading with nothing below it.
  return linesOf(
    `FIRM SOP — ${playbook.label}`,
    ...(playbook.reviewed ? SIGNED_OFF : DRAFT),
    `What it is: ${playbook.what}`,
    ...lists.map(
      ([heading, items]) => items.length > 0 && linesOf(heading, ...items.map(item => `- ${item}`)),
    ),
    'Note: this SOP deliberately carries no fee, rate, threshold or due-date figures.',
    'Get every such number from `query_compliance_rules`, not from here and not from memory.',
  );
};

/**
 * `reviewed` chooses between this and the draft note; both rank the playbook above general
 * knowledge, but a draft must be announced as one.
 */
const SIGNED_OFF = [
  '(Signed off by a CA. It is AUTHORITATIVE: where it and your general knowledge',
  'disagree, follow this and say you are following firm SOP.)',
];
const DRAFT = [
  '(DRAFT — not yet signed off by a CA. Still prefer it to your general knowledge,',
  'but tell the reader it is a firm draft and that portal screens must be confirmed on sight.)',
];
