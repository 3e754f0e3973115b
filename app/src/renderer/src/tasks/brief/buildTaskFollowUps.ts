/*
 * Builds the suggested questions from the task alone. Three are fixed in form, and a fourth about
 * the attachments is added when the task has at least one.
 */
import type { TaskBriefInput } from './taskBriefInput.ts';

/** What somebody is likely to ask next. */
export const buildTaskFollowUps = ({ detail }: TaskBriefInput): string[] => {
  const { taskNumber, title, attachments } = detail;
  // A task "T-1" named "GSTR-1 March" becomes "T-1 (GSTR-1 March)"; without a number the title
  // stands alone.
  const subject = taskNumber ? `${taskNumber} (${title})` : title;
  const questions = [
    `Draft an email to the client asking for the documents still missing for ${subject}.`,
    `What exactly happens if ${subject} is filed late? Quote the provision and the amount.`,
    `Explain the terms and form names used in ${subject} as if I have never done this before.`,
  ];
  return attachments.length > 0
    ? [...questions, `Check the attachments on ${subject} against what this filing actually needs.`]
    : questions;
};
